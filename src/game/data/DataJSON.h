#pragma once
#include <string_view>

// Changes prices and rewards without a new build: replaces rows of the sheets by those of an economy text, which EconomyText.h
// describes. Only the sheets within this text are JSON.
class DataJSON {
 public:
  // Reloads each sheet for which the text has an entry, in a fixed order. Logs an error for each changeable sheet that it leaves
  // out. Throws std::invalid_argument without changing anything if the text can't be parsed.
  static void Load(std::string_view economyText);
};
