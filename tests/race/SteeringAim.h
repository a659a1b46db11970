#pragma once
#include <algorithm>
#include <cmath>
#include <numbers>
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/RoadAhead.h"

// What simulated players see when they steer: targets, ramps, and the angles to them. Angles are in radians to the right. Lanes are
// in m to the right of the driving line.

// ---- targets

// Returns the nearest takedown target ahead of the car, or null if none is near.
inline engine::Ref<KovraEngine::DriftCar> FindTarget(const KovraEngine::DriftCar& car) {
  engine::Ref<KovraEngine::DriftCar> nearest;
  float minDistance = 45;  // m; targets further ahead don't count
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || !rival->isTakedownTarget || rival->IsDead() || !rival->object->IsActive()) continue;
    const engine::Vector3 offset = engine::PositionOf(*rival) - engine::PositionOf(car);
    const bool isAhead = engine::Dot(offset, car.object->Transform()->Forward()) > 0;
    if (!isAhead || engine::Magnitude(offset) >= minDistance) continue;
    nearest = rival;
    minDistance = engine::Magnitude(offset);
  }
  return nearest;
}

// Returns the lane of a target, limited to the road.
inline float LaneOf(const KovraEngine::DriftCar& target, const KovraEngine::DriftCar& car) {
  constexpr float maxOffset = 8;  // m
  const float distance = engine::Distance(engine::PositionOf(target), engine::PositionOf(car));
  RoadPoint road;
  if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, road)) return 0;
  return engine::Clamp(LateralOffset(road, engine::PositionOf(target)), -maxOffset, maxOffset);
}

// Returns the vector from the car to the position where it will meet the target.
inline engine::Vector3 PathToMeet(const KovraEngine::DriftCar& target, const KovraEngine::DriftCar& car) {
  constexpr float maxTime = 1;          // s for which the target is expected to keep its velocity
  constexpr float minClosingSpeed = 1;  // m/s; avoids a division by 0
  const engine::Vector3 path = engine::PositionOf(target) - engine::PositionOf(car);
  const engine::Vector3 velocity = target.Handling()->velocity();
  const float closingSpeed = engine::Dot(car.Handling()->velocity() - velocity, engine::Normalized(path));
  const float time = engine::Magnitude(path) / std::max(closingSpeed, minClosingSpeed);
  return path + velocity * std::min(time, maxTime);
}

// ---- the road

// Returns how far the driving line lies to the right of the road's centre, in m. distance: m ahead of the car
inline float DrivingLineOffset(const KovraEngine::DriftCar& car, float distance) {
  RoadPoint point;
  if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, point) || !point.NodeA) return 0;
  const NodeWidth road = point.NodeA->width.BetweenLines();
  const engine::Vector3 lineToCenter = (road.leftDirection * road.left + road.rightDirection * road.right) / 2.f;  // local
  return -engine::Dot(point.NodeA->object->Transform()->TransformDirection(lineToCenter), RightOf(point.Forward));
}

// Returns how far the next ramp lies to the right of the road's centre, in m, or 0. In air time races, the driving line leaves the
// middle of the road only to lead over a ramp. range: m ahead of the car
inline float NextRamp(const KovraEngine::DriftCar& car, float range) {
  constexpr float step = 20;      // m
  constexpr float minOffset = 3;  // m
  for (float distance = 0; distance < range; distance += step) {
    const float offset = DrivingLineOffset(car, distance);
    if (std::abs(offset) > minOffset) return offset;
  }
  return 0;
}

// ---- angles

// Returns the angle from one direction to another, in the plane of the road.
inline float AngleBetween(engine::Vector3 from, engine::Vector3 to) {
  return std::remainder(std::atan2(to.x, to.z) - std::atan2(from.x, from.z), 2 * std::numbers::pi_v<float>);
}

// Returns the angle from the car's heading to a direction, minus the angle by which the car turns within rotationTime (s) if it
// keeps rotating.
inline float AngleTo(engine::Vector3 direction, const KovraEngine::DriftCar& car, float rotationTime) {
  constexpr float minSpeed = 5;  // m/s; the velocity of slower cars has no clear direction
  const engine::Vector3 velocity = car.Handling()->velocity();
  const engine::Vector3 forward = car.object->Transform()->Forward();
  const engine::Vector3 heading = engine::Magnitude(velocity) > minSpeed ? engine::Normalized(velocity) + forward : forward;
  return AngleBetween(heading, direction) - rotationTime * car.Handling()->carRB->AngularVelocity().y;
}

// Returns the additional angle that makes the car drift in a bend; 0 if it drifts enough.
inline float DriftAngle(const KovraEngine::DriftCar& car) {
  constexpr float minSpeed = 20;        // m/s
  constexpr float lookAhead = .7f;      // s
  constexpr float minBend = .1f;        // radians
  constexpr float minDriftAngle = .3f;  // radians
  constexpr float extraAngle = .3f;     // radians
  const engine::Vector3 velocity = car.Handling()->velocity();
  const float speed = engine::Magnitude(velocity);
  RoadPoint ahead;
  if (speed < minSpeed || !car.Navigator()->TryFindPointAheadOnSteeringPath(speed * lookAhead, ahead)) return 0;

  const float bend = AngleBetween(velocity, ahead.Forward);
  const float side = bend > 0 ? 1.f : -1.f;
  const float driftAngle = side * AngleBetween(velocity, car.object->Transform()->Forward());  // positive: into the bend
  const bool shouldDrift = std::abs(bend) > minBend && driftAngle < minDriftAngle;
  return shouldDrift ? side * extraAngle : 0;
}
