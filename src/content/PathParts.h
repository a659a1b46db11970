#pragma once
#include <string>
#include <string_view>
#include <utility>

// Makers create resources from their paths, such as "Textures/Characters/Char_Maya". These functions take them apart.
namespace content {

// Both return the text as it is if it doesn't have the prefix or suffix.
inline std::string WithoutPrefix(std::string_view text, std::string_view prefix) {
  return std::string(text.substr(text.starts_with(prefix) ? prefix.size() : 0));
}
inline std::string WithoutSuffix(std::string_view text, std::string_view suffix) {
  return std::string(text.substr(0, text.size() - (text.ends_with(suffix) ? suffix.size() : 0)));
}
// Returns whether a name contains a word, also as a part of a longer one: "tank" in "tanker". Upper and lower case differ.
inline bool HasWord(std::string_view name, std::string_view word) { return name.find(word) != name.npos; }
// Returns the last word of a name: "Red" for "Panel_Dark_Red".
inline std::string LastWord(std::string_view name) { return std::string(name.substr(name.rfind('_') + 1)); }

// Splits a text at a separator: "night@12" gives "night" and "12". Without a separator, the second part is empty.
inline std::pair<std::string, std::string> SplitAt(std::string_view text, char separator) {
  const size_t position = text.find(separator);
  if (position == text.npos) return {std::string(text), ""};
  return {std::string(text.substr(0, position)), std::string(text.substr(position + 1))};
}

}  // namespace content
