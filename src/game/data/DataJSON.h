#pragma once
#include <string_view>

// Takes the economy text (see EconomyText.h) into the game's sheets.
class DataJSON {
 public:
  // Reloads each sheet that the text has an entry for, in a fixed order; says which it lacks. What can't be read is a
  // std::invalid_argument, and changes nothing.
  static void Load(std::string_view combinedJSON);
};
