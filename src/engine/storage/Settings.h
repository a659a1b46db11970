#pragma once
#include <string>
#include <string_view>

namespace engine {

// Numbers and texts by key that outlast the run, in one file of the player's data folder. It is written in the background
// at the end of each frame that changed something, and kept as a KeptFile is.
struct Settings {
  static void Open();       // else at the first use; std::runtime_error when another game has them
  static bool AreLatest();  // false: the file was damaged, and what it held before its last change stands in
  static bool Has(std::string_view key);
  static int Count();  // of all keys
  static std::string GetText(std::string_view key, std::string_view otherwise = "");
  static int GetInt(std::string_view key, int otherwise = 0);
  static void SetText(std::string_view key, std::string_view value);
  static void SetInt(std::string_view key, int value);
  static void Delete(std::string_view key);
  static void DeleteAll();
  static bool Save();  // at once, as at the end of the game; false: they can't be stored
};

}  // namespace engine
