#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/RoadAhead.h"
#include "tests/race/VisibleTraffic.h"

// Chooses the lane for a simulated player who avoids every scratch: one that stays free of traffic, wrecks and walls for the next
// seconds, if there is one. Assumes that all cars keep their velocity. Lanes are positions at intervals of half a metre across the
// road. Lateral offsets are in m to the right of the driving line.
class FreeLaneFinder {
 public:
  // Returns the lateral offset at which to drive. Call it about ten times per second.
  float Choose(const KovraEngine::DriftCar& car) {
    constexpr float minSpeed = 15;  // m/s; a slow car soon drives faster
    speed = std::max(engine::Magnitude(car.Handling()->velocity()), minSpeed);
    road = RoadAhead(car, 0, speed * stepDuration * stepCount + 2 * pointSpacing, pointSpacing);
    carOffset = ExtrapolatedOffset(car, road);
    walls = FindWalls(road);
    traffic = FindVisibleTraffic(car, road, pointSpacing);

    Prospect best;
    for (int lane = 0; lane < laneCount; ++lane) {
      const Prospect prospect = Assess(OffsetOf(lane));
      if (prospect.cost < best.cost) best = prospect;
    }
    chosen = best;
    return chosen.lateralOffset;
  }

  // Both functions describe the lane that was chosen last.
  bool IsBlocked() const { return chosen.isBlocked; }                               // the player has to brake
  bool IsOpen() const { return chosen.cost < negligibleCost && IsStraight(road); }  // the road is straight and free

 private:
  using Road = std::vector<RoadPoint>;

  // ---- lanes
  static constexpr int laneCount = 29;       // 14 to each side, and the middle
  static constexpr float laneSpacing = .5f;  // m
  using LaneFlags = std::array<bool, laneCount>;

  static float OffsetOf(int lane) { return laneSpacing * float(lane - laneCount / 2); }
  static size_t LaneAt(float offset) {
    return size_t(engine::Clamp(int(std::lround(offset / laneSpacing)) + laneCount / 2, 0, laneCount - 1));
  }

  // ---- the road
  static constexpr float pointSpacing = 20;  // m of road between two of its points

  // Returns the lateral offset at which the car will be in a moment.
  static float ExtrapolatedOffset(const KovraEngine::DriftCar& car, const Road& road) {
    constexpr float extrapolation = .1f;  // s
    if (road.empty()) return 0;
    return LateralOffset(road[0], engine::PositionOf(car) + car.Handling()->velocity() * extrapolation);
  }

  // Considers up to 160 m of road. A slow car looks less far ahead.
  static bool IsStraight(const Road& road) {
    constexpr size_t maxPoints = 9;
    constexpr float minAlignment = .995f;  // cosine of 6 degrees
    if (road.empty()) return false;
    const RoadPoint& last = road[std::min(road.size(), maxPoints) - 1];
    return engine::Dot(road.front().Forward, last.Forward) > minAlignment;
  }

  // Returns which lanes are blocked by a wall, for each point of the road and the way to the next one. A wall also blocks the lanes
  // in which the car's side would touch it.
  static std::vector<LaneFlags> FindWalls(const Road& road) {
    constexpr int lanesPerHalfCar = 3;
    std::vector<LaneFlags> walls(road.size());
    for (size_t i = 0; i + 1 < road.size(); ++i)
      for (int lane = -lanesPerHalfCar; lane < laneCount + lanesPerHalfCar; ++lane) {
        if (!HasWallBetween(road[i], road[i + 1], OffsetOf(lane))) continue;
        const int first = std::max(lane - lanesPerHalfCar, 0);
        const int last = std::min(lane + lanesPerHalfCar, laneCount - 1);
        for (int blocked = first; blocked <= last; ++blocked) walls[i][size_t(blocked)] = true;
      }
    return walls;
  }
  static bool HasWallBetween(const RoadPoint& from, const RoadPoint& to, float lateralOffset) {
    constexpr float height = .6f;  // m above the ground
    return bool(engine::Physics::Linecast(
        PositionBeside(from, lateralOffset, height), PositionBeside(to, lateralOffset, height), LayerMasks::EngineWall));
  }

  // ---- the prospects of a lane. The next seconds are examined in steps.
  static constexpr int stepCount = 14;           // 3.5 s
  static constexpr float stepDuration = .25f;    // s
  static constexpr float collisionDanger = 100;  // danger of a collision that can't be avoided
  static constexpr float negligibleCost = 4;     // a lane with lower cost counts as free

  struct Prospect {
    float lateralOffset = 0;
    float cost = engine::Infinity;  // for dangers, and for the way to the lane
    bool isBlocked = false;         // the car will collide unless it brakes
  };

  // Returns what the player has to expect in the lane at this lateral offset.
  Prospect Assess(float lateralOffset) const {
    constexpr float changeCost = .5f;    // cost per m of distance from the last choice
    constexpr float crossingCost = .3f;  // cost per m of distance from the car
    constexpr float discount = .9f;      // dangers in the last step count only about a tenth
    constexpr int firstBrakingStep = 1;  // earlier dangers are too close for braking
    constexpr int lastBrakingStep = 9;   // later dangers needn't be braked for yet
    float cost = changeCost * std::abs(lateralOffset - chosen.lateralOffset) + crossingCost * std::abs(lateralOffset - carOffset);
    float brakingDanger = 0;  // danger in those steps for which braking helps
    for (int step = 0; step < stepCount; ++step) {
      const float danger = DangerAt(PredictOffset(lateralOffset, step), step);
      cost += danger * (1 - discount * float(step) / stepCount);
      if (step >= firstBrakingStep && step <= lastBrakingStep) brakingDanger += danger;
    }
    return {.lateralOffset = lateralOffset, .cost = cost, .isBlocked = brakingDanger >= collisionDanger};
  }

  // Returns where the car will be at a step if it changes to a lane: it reacts with a delay, then crosses over.
  float PredictOffset(float laneOffset, int step) const {
    constexpr float reactionTime = .3f;  // s
    constexpr float crossingSpeed = 7;   // m/s
    const float maxMovement = std::max(float(step) * stepDuration - reactionTime, 0.f) * crossingSpeed;
    return carOffset + engine::Clamp(laneOffset - carOffset, -maxMovement, maxMovement);
  }

  float DangerAt(float lateralOffset, int step) const {
    constexpr float ownSide = 2;           // m to the right of the driving line, where the car drives on an empty road
    constexpr float otherSideCost = .03f;  // cost per m of distance from the own side, since the other side has oncoming traffic
    const float time = float(step) * stepDuration;
    const float start = speed * time;  // m along the road
    const float end = start + speed * stepDuration;
    float danger = otherSideCost * std::abs(lateralOffset - ownSide);
    for (const VehicleAhead& vehicle : traffic) {
      const float distanceAtStart = vehicle.distance + vehicle.speed * time - start;
      const float distanceAtEnd = vehicle.distance + vehicle.speed * (time + stepDuration) - end;
      if (Overlap(distanceAtStart, distanceAtEnd)) danger += DangerBeside(vehicle, time, lateralOffset);
    }
    return HasWall(start, end, LaneAt(lateralOffset)) ? danger + collisionDanger : danger;
  }

  // Returns whether two cars are beside each other at any time during a step, at whose start and end they are this far apart.
  static bool Overlap(float distanceAtStart, float distanceAtEnd) {
    constexpr float carLength = 5.5f;  // m between the centres of two cars that touch, one behind the other
    return std::min(distanceAtStart, distanceAtEnd) <= carLength && std::max(distanceAtStart, distanceAtEnd) >= -carLength;
  }

  // Returns the danger of passing a vehicle after `time` seconds, which depends on the gap between the sides of the cars.
  static float DangerBeside(const VehicleAhead& vehicle, float time, float lateralOffset) {
    constexpr float halfWidth = 1.2f;    // m; of the own car
    constexpr float maxLateralTime = 1;  // other cars are expected to move sideways for at most this many s
    constexpr float safeGap = 1;         // m
    constexpr float gapCost = 3;         // cost per m by which the gap is too small
    const float vehicleOffset = vehicle.lateralOffset + vehicle.lateralSpeed * std::min(time, maxLateralTime);
    const float gap = std::abs(vehicleOffset - lateralOffset) - halfWidth - vehicle.halfWidth;
    return gap < 0 ? collisionDanger : std::max(safeGap - gap, 0.f) * gapCost;
  }

  // start, end: m along the road
  bool HasWall(float start, float end, size_t lane) const {
    for (size_t i = size_t(start / pointSpacing); i <= size_t(end / pointSpacing) && i < walls.size(); ++i)
      if (walls[i][lane]) return true;
    return false;
  }

  // ---- the situation at the last choice
  float speed = 0;  // m/s
  float carOffset = 0;
  Road road;
  std::vector<LaneFlags> walls;  // the result of FindWalls
  std::vector<VehicleAhead> traffic;
  Prospect chosen;
};
