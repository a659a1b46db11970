#pragma once
#include <map>
#include <string>
#include <string_view>

// An economy text contains new rows for some of the sheets. With it, a server can change prices and rewards without a new build.
// Game and server load the same text. It consists of entries separated by \u01A9: "Data_Common.Settings\u0278text of a worksheet".
constexpr std::string_view economySeparator = "\u01A9";
constexpr std::string_view economyAssign = "\u0278";

// Returns the worksheets by key; throws std::invalid_argument if a key occurs twice.
std::map<std::string, std::string, std::less<>> ReadEconomyText(std::string_view text);

// A key ends in the name of its sheet. Only the sheet "Levels" has another name there: "Data_Common.RespectLevels".
constexpr std::string_view levelsSheet = "Levels";
constexpr std::string_view levelsInEconomyKey = "RespectLevels";
std::string_view SheetOfEconomyKey(std::string_view key);  // "Data_Common.Settings" gives "Settings"
