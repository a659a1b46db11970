#pragma once
#include <map>
#include <string>
#include <string_view>

// The economy text: new rows for some of the sheets, so that a server changes prices and rewards without a new build. Game and
// server take over the same one. It is a row of entries "Data_Common.Settings\u0278text of a worksheet" with \u01A9 between them.
// Gives the worksheets by their keys; a key that comes twice is a std::invalid_argument.
std::map<std::string, std::string, std::less<>> ReadEconomyText(std::string_view text);

// The field of its document that a key means: "Data_Common.RespectLevels" is written for "Levels".
std::string_view SheetOfEconomyKey(std::string_view key);
