#pragma once
#include <algorithm>
#include "engine/physics/Float4.h"

namespace engine::physics {

// The path of a ray or a moving shape, prepared for tests against many boxes. Positions on it are fractions of its length.
class CastPath {
 public:
  CastPath(const btVector3& from, const btVector3& to) : from(ToFloat4(from)) {
    // If the path doesn't move along an axis, it never crosses the sides of a box that face along this axis.
    for (int i = 0; i < 3; ++i) inverseDirection[i] = to[i] == from[i] ? BT_LARGE_FLOAT : 1 / (to[i] - from[i]);
  }
  static constexpr float missed = BT_LARGE_FLOAT;

  // Returns the fraction at which the path enters a box: 0 if it begins inside; `missed` if it misses the box, or enters it after
  // maxFraction.
  float EntryFraction(Float4 low, Float4 high, float maxFraction) const {
    const Float4 a = (low - from) * inverseDirection, b = (high - from) * inverseDirection;
    const Float4 entries = Min(a, b), exits = Max(a, b);
    const float entry = std::max(0.f, std::max(std::max(entries[0], entries[1]), entries[2]));
    const float exit = std::min(maxFraction, std::min(std::min(exits[0], exits[1]), exits[2]));
    return entry <= exit ? entry : missed;
  }

 private:
  Float4 from;
  Float4 inverseDirection{};
};

}  // namespace engine::physics
