#pragma once
#include <cstdint>

namespace content {

// Random choices for cars, such as the digits on a plate. They follow from a hash, so they are the same each time. The formula must
// not change, or existing cars would look different. Scenery uses Dice instead.
class HashPicks {
 public:
  explicit HashPicks(uint32_t hash) : state(hash) {}

  // Returns a number from 0 to count - 1. count: up to 65536
  int Next(int count) {
    state = state * 1664525u + 1013904223u;  // a linear congruential generator
    return int(state >> 16) % count;         // drops the lower bits, which are less random
  }

 private:
  uint32_t state;
};

}  // namespace content
