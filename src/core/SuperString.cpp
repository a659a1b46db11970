#include "core/SuperString.h"
#include <stdexcept>
#include "engine/core/Random.h"

namespace StringCollider {

std::string SuperString::OptimString = [] {
  std::string text;
  text.reserve(MAX_STRING_SIZE);
  return text;
}();

std::string SuperString::Truncate(const std::string& source, int length) {
  int count = 0;
  for (size_t i = 0; i < source.size(); ++i) {
    const bool beginsCharacter = (source[i] & 0xC0) != 0x80;
    if (!beginsCharacter) continue;
    if (count >= length) return source.substr(0, i);
    ++count;
  }
  return source;
}

std::string SuperString::RandomString(int length) {
  static constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  if (length < 0) throw std::out_of_range("length cannot be less than zero.");
  constexpr int byteLimit = 256 / allowed.size() * allowed.size();  // larger bytes would make the first characters more likely
  OptimString.clear();
  while (int(OptimString.size()) < length)
    for (uint8_t byte : engine::SecureRandom(128))
      if (byte < byteLimit && int(OptimString.size()) < length) OptimString += allowed[byte % allowed.size()];
  return OptimString;
}

}  // namespace StringCollider
