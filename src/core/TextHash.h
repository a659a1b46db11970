#pragma once
#include <cstdint>
#include <string_view>

// Returns a hash that is the same on every machine, for seeds and file names. `variant` selects one of several hashes of a text.
// The algorithm is FNV-1a.
constexpr uint32_t TextHash(std::string_view text, uint32_t variant = 0) {
  constexpr uint32_t offsetBasis = 2166136261;
  constexpr uint32_t prime = 16777619;
  uint32_t hash = offsetBasis + variant;
  for (char letter : text) hash = (hash ^ uint8_t(letter)) * prime;
  return hash;
}
