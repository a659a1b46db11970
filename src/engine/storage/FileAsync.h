#pragma once
#include "engine/core/Task.h"
#include "engine/storage/Files.h"

namespace engine {

template <class T = void> using FileTask = Task<T>;

// Whole-file reads and writes off the main thread, by one worker, in the order in which they were asked for. Those still
// queued when the game ends are done before it does.
struct FileAsync {
  using Encoding = Files::Encoding;
  static Shared<FileTask<>> Run(std::function<void()> work);  // anything else with files
  static Shared<FileTask<std::vector<uint8_t>>> ReadAllBytes(std::string path);
  static Shared<FileTask<std::string>> ReadAllText(std::string path);
  static Shared<FileTask<std::vector<std::string>>> ReadAllLines(std::string path);
  static Shared<FileTask<>> WriteAllBytes(std::string path, std::vector<uint8_t> bytes);
  static Shared<FileTask<>> WriteAllText(std::string path, std::string contents, Encoding as = Encoding::Utf8);
  static Shared<FileTask<>> WriteAllLines(std::string path, std::vector<std::string> contents, Encoding as = Encoding::Utf8);
};

}  // namespace engine
