#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>
#include "engine/core/Task.h"
#include "engine/storage/Files.h"

namespace engine {

template <class T = void> using FileTask = Task<T>;

// Reads and writes whole files on one worker thread, in the order of the calls. The game doesn't end before all tasks are complete.
struct FileAsync {
  using Encoding = Files::Encoding;
  static Shared<FileTask<>> Run(std::function<void()> work);  // any other work with files
  static Shared<FileTask<std::vector<uint8_t>>> ReadAllBytes(std::string path);
  static Shared<FileTask<std::string>> ReadAllText(std::string path);
  static Shared<FileTask<>> WriteAllBytes(std::string path, std::vector<uint8_t> bytes);
  static Shared<FileTask<>> WriteAllText(std::string path, std::string contents, Encoding encoding = Encoding::Utf8);

  // ---- not called by the game yet
  static Shared<FileTask<std::vector<std::string>>> ReadAllLines(std::string path);
  static Shared<FileTask<>> WriteAllLines(std::string path, std::vector<std::string> contents, Encoding encoding = Encoding::Utf8);
};

}  // namespace engine
