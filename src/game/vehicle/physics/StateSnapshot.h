#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

// Where a car was and how it moved, for going back in time.
struct StateSnapshot {
  engine::Vector3 position{0};
  engine::Quaternion rotation{1, 0, 0, 0};
  engine::Vector3 velocity{0}, rbVelocity{0}, rbAngularVelocity{0};
  float respawnViabilityScore = 0;  // 1: on the ground, straight on its way, nothing ahead
  float gearSpeed = 0;
};

}  // namespace KovraEngine
