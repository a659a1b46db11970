/*
 * Cuts an economy text into a map from key to worksheet, and derives a sheet's name from such a
 * key. The map holds copies, so the text needn't outlive the call.
 */
#include "game/data/EconomyText.h"
#include <stdexcept>

std::map<std::string, std::string, std::less<>> ReadEconomyText(std::string_view text) {
  std::map<std::string, std::string, std::less<>> sheets;
  // The last entry has no separator after it: end is then npos, and the loop stops after reading
  // it.
  for (size_t end = 0; end != text.npos;) {
    end = text.find(economySeparator);
    const std::string_view entry = text.substr(0, end);
    if (end != text.npos) text.remove_prefix(end + economySeparator.size());
    const size_t keyEnd = entry.find(economyAssign);
    if (keyEnd == entry.npos) continue;  // such as the empty text after the last separator
    const std::string key(entry.substr(0, keyEnd));
    std::string_view worksheet = entry.substr(keyEnd + economyAssign.size());
    worksheet = worksheet.substr(0, worksheet.find(economyAssign));  // entries can have further fields, which the game doesn't use
    if (!sheets.emplace(key, worksheet).second) throw std::invalid_argument("The economy text has " + key + " twice");
  }
  return sheets;
}

std::string_view SheetOfEconomyKey(std::string_view key) {
  // Without a dot, npos + 1 is 0, so the whole key is taken.
  const std::string_view field = key.substr(key.find('.') + 1);
  return field == levelsInEconomyKey ? levelsSheet : field;
}
