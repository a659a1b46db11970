#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

// State of a car at an earlier moment, for rewinding.
struct StateSnapshot {
  engine::Vector3 position{0};
  engine::Quaternion rotation{1, 0, 0, 0};
  engine::Vector3 rbVelocity{0};         // m/s
  engine::Vector3 rbAngularVelocity{0};  // rad/s
  float respawnViabilityScore = 0;       // 1 is best: on the ground, following the road, without obstacles ahead
  float gearSpeed = 0;                   // see DriftHandling::GearSpeed
};

}  // namespace KovraEngine
