#pragma once
#include <vector>
#include "game/race/opponents/AISteering.h"
#include "game/vehicle/physics/DriftCar.h"

// The road as simulated players see it: points of the driving line ahead of their car.
using RoadPoint = KovraEngine::AISteering::AheadPointData;

// Returns points of the driving line ahead of the car, from `start` to `end`, one every `spacing` (all in m). Beyond the end of the
// road, the points continue straight ahead of the car.
inline std::vector<RoadPoint> RoadAhead(const KovraEngine::DriftCar& car, float start, float end, float spacing) {
  std::vector<RoadPoint> road;
  for (float distance = start; distance < end; distance += spacing) {
    RoadPoint point;
    if (car.Navigator()->TryFindPointAheadOnSteeringPath(distance, point)) road.push_back(point);
  }
  return road;
}

// Returns the horizontal direction to the right of this one.
inline engine::Vector3 RightOf(engine::Vector3 forward) { return engine::Cross(engine::Vector3Up, forward); }

// Returns a position beside the point. lateralOffset: m to the right; height: m above the road
inline engine::Vector3 PositionBeside(const RoadPoint& point, float lateralOffset, float height = 0) {
  return point.Position + RightOf(point.Forward) * lateralOffset + engine::Vector3Up * height;
}

// Returns how far a position lies to the right of the point, in m.
inline float LateralOffset(const RoadPoint& point, engine::Vector3 position) {
  return engine::Dot(position - point.Position, RightOf(point.Forward));
}
