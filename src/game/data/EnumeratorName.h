#pragma once
#include <cctype>
#include <cstdint>
#include <string>
#include <string_view>

// Returns the name of the enumerator that a cell stands for: "Time Trial" gives TimeTrial, "tier 1" gives tier1. An empty cell
// gives NULL, which enumerations declare as NULL_.
inline std::string EnumeratorName(std::string_view cell) {
  if (cell.empty()) return "NULL";
  std::string name;
  for (size_t i = 0; i < cell.size(); ++i) {
    if (cell[i] == ' ') continue;
    const bool isWordStart = i > 0 && cell[i - 1] == ' ';
    name += isWordStart ? char(std::toupper(uint8_t(cell[i]))) : cell[i];
  }
  return name;
}
