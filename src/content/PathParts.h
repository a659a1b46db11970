#pragma once
#include <string>
#include <string_view>
#include <utility>

// Makers create resources from their paths, such as "Textures/Characters/Char_Maya". These functions take paths and names apart.
namespace content {

// Returns the text without its beginning, or the whole text if it begins otherwise.
inline std::string WithoutPrefix(std::string_view text, std::string_view prefix) {
  if (text.starts_with(prefix)) text.remove_prefix(prefix.size());
  return std::string(text);
}

// Returns the text without its end, or the whole text if it ends otherwise.
inline std::string WithoutSuffix(std::string_view text, std::string_view suffix) {
  if (text.ends_with(suffix)) text.remove_suffix(suffix.size());
  return std::string(text);
}

// Splits a text at the first separator: "night@12" gives "night" and "12". Without a separator, the second part is empty.
inline std::pair<std::string, std::string> SplitAt(std::string_view text, char separator) {
  const size_t position = text.find(separator);
  if (position == text.npos) return {std::string(text), ""};
  return {std::string(text.substr(0, position)), std::string(text.substr(position + 1))};
}

// Returns what follows the last underscore: "Red" for "Panel_Dark_Red". Without an underscore, returns the whole name.
inline std::string LastWord(std::string_view name) { return std::string(name.substr(name.rfind('_') + 1)); }

// Returns whether a name contains a word, also as a part of a longer one: "tank" in "tanker". Upper and lower case differ.
inline bool HasWord(std::string_view name, std::string_view word) { return name.find(word) != name.npos; }

}  // namespace content
