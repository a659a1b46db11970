#pragma once
#include <map>
#include <string>
#include <string_view>

// Parses the economy text: new rows for some of the sheets, with which a server changes prices and rewards without a new build.
// Game and server load the same text. It consists of entries "Data_Common.Settings\u0278text of a worksheet", separated by \u01A9.
// Returns the worksheets by key; throws std::invalid_argument if a key occurs twice.
std::map<std::string, std::string, std::less<>> ReadEconomyText(std::string_view text);

// Returns the name of the sheet for a key. They differ only for "Data_Common.RespectLevels", whose sheet is "Levels".
std::string_view SheetOfEconomyKey(std::string_view key);
