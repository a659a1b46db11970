#pragma once
#include <string_view>

// Loads the economy text into the game's sheets. Its format is described in EconomyText.h; only the sheets within it are JSON.
class DataJSON {
 public:
  // Reloads each sheet for which the text has an entry, in a fixed order, and logs the missing ones. Throws std::invalid_argument
  // without changing anything if the text can't be parsed.
  static void Load(std::string_view combinedJSON);
};
