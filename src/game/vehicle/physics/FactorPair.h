#pragma once

namespace KovraEngine {

// Two factors of a tuned value, which are multiplied one after the other. A single factor would round differently, and races would
// no longer run exactly as before.
struct FactorPair {
  float first;
  float second;
  friend constexpr float operator*(float value, FactorPair factors) { return value * factors.first * factors.second; }
};

}  // namespace KovraEngine
