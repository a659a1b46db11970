#include "core/SuperString.h"
#include <stdexcept>
#include "engine/core/Random.h"

namespace StringCollider {

std::string SuperString::RandomString(int length) {
  static constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  // The largest multiple of the number of characters. Bytes from there on are skipped, since they would make the first characters
  // more likely than the others.
  constexpr int byteLimit = 256 / allowed.size() * allowed.size();
  if (length < 0) throw std::out_of_range("length cannot be less than zero.");

  std::string text;
  while (int(text.size()) < length) {
    const int missing = length - int(text.size());
    for (uint8_t byte : engine::SecureRandom(missing))
      if (byte < byteLimit) text += allowed[byte % allowed.size()];
  }
  return text;
}

// ---- not called by the game yet

std::string SuperString::Truncate(const std::string& source, int length) {
  std::string_view rest = source;
  for (int i = 0; i < length && !rest.empty(); ++i) engine::TakeCharacter(rest);
  return source.substr(0, source.size() - rest.size());
}

}  // namespace StringCollider
