#pragma once
#include <array>
#include <vector>
#include "engine/core/Maths.h"

namespace engine {

// The slow movement of a hand-held camera: several waves of Perlin noise for each axis.
class NoiseProfile {
 public:
  struct Wave {
    float frequency;  // Hz
    float amplitude;  // m; of a rotation: degrees
  };
  using Axes = std::array<std::vector<Wave>, 3>;  // x, y, z
  Axes position;
  Axes rotation;

  Vector3 PositionAt(float time) const;  // offset in m; time: s
  Vector3 RotationAt(float time) const;  // angles in degrees

  static const NoiseProfile& Handheld();
};

}  // namespace engine
