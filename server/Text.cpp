/*
 * Makes text printable and bounded, and hashes text, without shared state.
 */
#include "server/Text.h"
#include <algorithm>

namespace server {

std::string Printable(std::string text) {
  constexpr size_t maxLength = 200;
  text.resize(std::min(text.size(), maxLength));
  for (char& c : text)
    if (c < ' ' || c > '~') c = '?';
  return text;
}

uint32_t HashOf(std::string_view text, uint32_t seed) {
  uint32_t hash = seed;
  // The cast keeps bytes above 127 positive where char is signed. "ab" with seed 0 gives 97 * 31 +
  // 98 = 3105.
  for (const char c : text) hash = hash * 31 + uint8_t(c);
  return hash;
}

}  // namespace server
