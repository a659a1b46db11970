#pragma once
#include <cstdint>

namespace content {

// Random choices that follow from a hash, so that a car's generated features are the same each time. The formula must not change,
// or these cars would look different.
class HashPicks {
 public:
  explicit HashPicks(uint32_t hash) : state(hash) {}
  int Next(int count) {  // 0 to count - 1; count: up to 65536
    state = state * 1664525u + 1013904223u;
    return int(state >> 16) % count;
  }

 private:
  uint32_t state;
};

}  // namespace content
