#include "core/SuperString.h"
#include <stdexcept>
#include "engine/core/Random.h"

namespace StringCollider {

std::string SuperString::Truncate(const std::string& source, int length) {
  std::string_view rest = source;
  // Removes a whole character, which may have several bytes.
  for (int i = 0; i < length && !rest.empty(); ++i) engine::TakeCharacter(rest);
  return source.substr(0, source.size() - rest.size());
}

std::string SuperString::RandomString(int length) {
  static constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  if (length < 0) throw std::out_of_range("length cannot be less than zero.");
  // The greatest multiple of the number of characters. Larger bytes would make the first characters more likely.
  constexpr int byteLimit = 256 / allowed.size() * allowed.size();
  constexpr int bytesAtOnce = 128;  // enough for most texts
  std::string text;
  while (int(text.size()) < length)
    for (uint8_t byte : engine::SecureRandom(bytesAtOnce))
      if (byte < byteLimit && int(text.size()) < length) text += allowed[byte % allowed.size()];
  return text;
}

}  // namespace StringCollider
