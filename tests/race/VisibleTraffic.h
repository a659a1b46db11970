#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/RoadAhead.h"

// A vehicle on the road ahead of a simulated player.
struct VehicleAhead {
  float distance;       // m along the road, from the player's car
  float lateralOffset;  // m to the right of the driving line
  float speed;          // m/s along the road
  float lateralSpeed;   // m/s to the right
  float halfWidth;      // m across the road
};

// Returns whether the player can see a vehicle. The camera is behind the player's car.
inline bool CanPlayerSee(const KovraEngine::DriftCar& car, const KovraEngine::CivilianCar& vehicle) {
  constexpr float maxDistance = 300;               // m
  constexpr float maxBehind = 5;                   // m
  constexpr float eyeDistance = 5, eyeHeight = 3;  // m; position of the camera behind and above the car
  constexpr float visibleHeight = 1.2f;            // m above the road; a vehicle is visible over a crest if this point of it is
  const engine::Vector3 position = engine::PositionOf(car), forward = car.object->Transform()->Forward();
  const engine::Vector3 vehiclePosition = engine::PositionOf(vehicle);
  const bool isBehind = engine::Dot(vehiclePosition - position, forward) < -maxBehind;
  const bool isTooFar = engine::Distance(vehiclePosition, position) > maxDistance;
  if (!vehicle.object->IsActive() || isBehind || isTooFar) return false;

  const engine::Vector3 eye = position - forward * eyeDistance + engine::Vector3Up * eyeHeight;
  const engine::Vector3 visiblePoint = vehiclePosition + engine::Vector3Up * visibleHeight;
  return !engine::Physics::Linecast(eye, visiblePoint, LayerMasks::EngineWall | LayerMasks::EngineGround);
}

// Returns the traffic and the wrecks that the player can see. road: points of the driving line, from the car on, one every
// `spacing` m
inline std::vector<VehicleAhead> FindVisibleTraffic(
    const KovraEngine::DriftCar& car, const std::vector<RoadPoint>& road, float spacing) {
  constexpr float halfWidth = 1.1f, halfLength = 2.5f;  // m
  std::vector<VehicleAhead> traffic;
  if (road.empty()) return traffic;
  for (const auto& vehicle : engine::SceneObject::AllInScenes<KovraEngine::CivilianCar>()) {
    if (!CanPlayerSee(car, *vehicle)) continue;
    const engine::Vector3 position = engine::PositionOf(*vehicle);
    const auto nearest =
        std::ranges::min_element(road, {}, [&](const RoadPoint& point) { return engine::SqrMagnitude(point.Position - position); });
    const engine::Vector3 forward = nearest->Forward, right = RightOf(forward);
    const engine::Vector3 velocity = vehicle->RB() ? vehicle->RB()->Velocity() : engine::Vector3Zero;
    const float sideways = std::abs(engine::Dot(vehicle->object->Transform()->Forward(), right));  // 1: it stands across the road
    traffic.push_back({
        .distance = float(nearest - road.begin()) * spacing + engine::Dot(position - nearest->Position, forward),
        .lateralOffset = LateralOffset(*nearest, position),
        .speed = engine::Dot(velocity, forward),
        .lateralSpeed = engine::Dot(velocity, right),
        .halfWidth = halfWidth + (halfLength - halfWidth) * sideways,
    });
  }
  return traffic;
}
