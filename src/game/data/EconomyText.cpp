#include "game/data/EconomyText.h"
#include <stdexcept>

std::map<std::string, std::string, std::less<>> ReadEconomyText(std::string_view text) {
  constexpr std::string_view separator = "\u01A9", assign = "\u0278";
  std::map<std::string, std::string, std::less<>> sheets;
  for (size_t end = 0; end != text.npos;) {
    end = text.find(separator);
    const std::string_view entry = text.substr(0, end);
    if (end != text.npos) text.remove_prefix(end + separator.size());
    const size_t assignStart = entry.find(assign);
    if (assignStart == entry.npos) continue;  // not an entry
    const std::string_view value = entry.substr(assignStart + assign.size());
    if (!sheets.emplace(entry.substr(0, assignStart), value.substr(0, value.find(assign))).second)
      throw std::invalid_argument("The economy text has " + std::string(entry.substr(0, assignStart)) + " twice");
  }
  return sheets;
}

std::string_view SheetOfEconomyKey(std::string_view key) {
  const std::string_view field = key.substr(key.find('.') + 1);
  return field == "RespectLevels" ? "Levels" : field;
}
