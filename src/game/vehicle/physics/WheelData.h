#pragma once
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace KovraEngine {

// Indices of the main wheels in lists of a car's wheels
constexpr int frontLeft = 0, frontRight = 1, rearLeft = 2, rearRight = 3;

// Contact of one wheel with the ground in the current physics step. Spring forces are for a mass of 1.
struct WheelData {
  bool HasContact = false;  // touches drivable ground
  engine::RaycastHit RaycastHit;
  engine::Vector3 ContactPoint{0};
  Kovra::RoadSurfaceType SurfaceType = Kovra::RoadSurfaceType::None;
  float SurfaceGrip = 1;             // factor, 1 on normal roads
  engine::Vector3 Spring{0};         // upward force in m/s²; weaker while the car sinks
  engine::Vector3 SpringDamping{0};  // damping in m/s², see DriftHandling::SpringForce

  void Reset() {  // called while the wheel has no contact; keeps the last surface for effects
    HasContact = false;
    RaycastHit = {};
    ContactPoint = engine::Vector3Zero;
  }
};

}  // namespace KovraEngine
