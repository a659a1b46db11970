#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

inline std::vector<std::string> Split(std::string_view text, char at) {  // empty parts too; of an empty text one
  std::vector<std::string> parts;
  for (size_t end; (end = text.find(at)) != text.npos; text.remove_prefix(end + 1)) parts.emplace_back(text.substr(0, end));
  parts.emplace_back(text);
  return parts;
}

}  // namespace engine
