#pragma once
#include <string>
#include <string_view>

namespace engine {

// Numbers and texts by key that persist between runs. They are in settings.json in the player's data folder, which is a
// DurableFile. After a change, it is written in the background during the next frame.
struct Settings {
  static bool Has(std::string_view key);
  static int Count();  // number of keys
  static std::string GetText(std::string_view key, std::string_view defaultValue = "");
  static int GetInt(std::string_view key, int defaultValue = 0);
  static void SetText(std::string_view key, std::string_view value);
  static void SetInt(std::string_view key, int value);
  static void Delete(std::string_view key);
  static void DeleteAll();

  // ---- the file
  static void Open();       // called by the first access; throws std::runtime_error if another running game uses the file
  static bool AreLatest();  // false if the file was lost or damaged and its previous version was read
  static bool Save();       // writes at once, as at the end of the game; false if that fails
};

}  // namespace engine
