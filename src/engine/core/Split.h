#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// keeps empty parts; an empty text gives one of them
inline std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1)) parts.emplace_back(text.substr(0, end));
  parts.emplace_back(text);
  return parts;
}

}  // namespace engine
