#pragma once
#include <cstdint>
#include "engine/core/Random.h"

namespace content {

// Random numbers for scenery. The same seed always gives the same numbers, so the order of the calls matters.
class Dice : public engine::RandomGenerator {
 public:
  using RandomGenerator::RandomGenerator;
  float Between(float low, float high) { return Range(low, high); }  // both included
  int Pick(int count) { return Range(0, count); }                    // from 0 to count - 1
  template <class T, size_t count> const T& OneOf(const T (&choices)[count]) { return choices[Pick(int(count))]; }
  bool Chance(float probability) { return Value() < probability; }
  float Side() { return Chance(.5f) ? 1.f : -1.f; }  // random side of the road: 1 right, -1 left
};

// Returns smooth noise from -1 to 1, with features about one unit wide. Each seed gives another pattern.
float Noise(float x, float y, uint32_t seed);

}  // namespace content
