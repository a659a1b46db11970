#pragma once
#include <algorithm>
#include "engine/physics/Float4.h"

namespace engine::physics {

// The path of a ray or of a moving box, prepared for tests against the bounding boxes of many colliders.
class CastPath {
 public:
  const btVector3 from;
  const btVector3 to;
  const btVector3 halfSize;  // of the moving box; 0 for a ray

  CastPath(const btVector3& from, const btVector3& to, const btVector3& halfSize) : from(from), to(to), halfSize(halfSize) {
    // A path that doesn't move along an axis is between the two sides of a box on this axis all the time, or never.
    for (int i = 0; i < 3; ++i) inverseDirection[i] = to[i] == from[i] ? BT_LARGE_FLOAT : 1 / (to[i] - from[i]);
  }

  // Returns true if the path touches the box between `low` and `high` before `end`. Positions on the path are fractions of its
  // length.
  bool Reaches(const btVector3& low, const btVector3& high, float end) const {
    const Float4 atLow = (ToFloat4(low) - ToFloat4(halfSize) - ToFloat4(from)) * inverseDirection;
    const Float4 atHigh = (ToFloat4(high) + ToFloat4(halfSize) - ToFloat4(from)) * inverseDirection;
    const Float4 entries = Min(atLow, atHigh);
    const Float4 exits = Max(atLow, atHigh);
    return std::max({0.f, entries[0], entries[1], entries[2]}) <= std::min({end, exits[0], exits[1], exits[2]});
  }

 private:
  Float4 inverseDirection{};
};

}  // namespace engine::physics
