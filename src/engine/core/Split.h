#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Splits a text at each separator. Empty parts are kept, so an empty text gives one empty part.
inline std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (;;) {
    const size_t end = text.find(separator);
    parts.emplace_back(text.substr(0, end));
    if (end == text.npos) return parts;
    text.remove_prefix(end + 1);
  }
}

}  // namespace engine
