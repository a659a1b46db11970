#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/RoadAhead.h"

// The road ahead, as seen by a player who avoids every scratch: finds the lane that stays free of traffic, wrecks and walls for the
// next seconds, if there is one. Considers only objects visible from behind the car, and assumes that all cars keep their velocity.
// Lanes are positions at intervals of half a metre across the road. Lateral offsets are in m to the right of the driving line.
class FreeLaneFinder {
 public:
  // Returns the lateral offset at which to drive. Call it about ten times per second.
  float Choose(const KovraEngine::DriftCar& car) {
    constexpr float changeCost = .5f;    // cost per m of distance from the last choice
    constexpr float crossingCost = .3f;  // cost per m of distance from the car
    constexpr float discount = .9f;      // dangers in the last step count only about a tenth
    LookAhead(car);
    FindWalls();
    FindTraffic(car);
    float minCost = engine::Infinity;
    float best = chosenOffset;
    for (int lane = 0; lane < lanes; ++lane) {
      const float offset = OffsetOf(lane);
      float cost = changeCost * std::abs(offset - chosenOffset) + crossingCost * std::abs(offset - carOffset);
      float brakingDanger = 0;  // danger in those steps in which braking still helps
      for (int step = 0; step < steps; ++step) {
        const float danger = Danger(step, PredictOffset(offset, step));
        cost += danger * (1 - discount * float(step) / steps);
        if (step >= firstBrakingStep && step <= lastBrakingStep) brakingDanger += danger;
      }
      if (cost >= minCost) continue;
      minCost = cost;
      best = offset;
      isBlocked = brakingDanger >= collisionDanger;
    }
    isOpen = minCost < negligibleDanger && IsStraight();
    chosenOffset = best;
    return chosenOffset;
  }
  bool IsBlocked() const { return isBlocked; }  // the player has to brake
  bool IsOpen() const { return isOpen; }        // the road is straight and free

 private:
  using Vector3 = engine::Vector3;
  struct Vehicle {
    float distanceAhead;  // m along the road
    float lateralOffset;  // m to the right of the driving line
    float speed;          // m/s along the road
    float lateralSpeed;   // m/s to the right
    float halfWidth;      // m
  };
  static constexpr int lanes = 29;               // 14 to each side, and the middle
  static constexpr float laneSpacing = .5f;      // m
  static constexpr int steps = 14;               // the next 3.5 s
  static constexpr float stepDuration = .25f;    // s
  static constexpr int firstBrakingStep = 1;     // braking helps against dangers from this step on; earlier dangers are too close
  static constexpr int lastBrakingStep = 9;      // later dangers needn't be braked for yet
  static constexpr float pointSpacing = 20;      // m of road between two of its points
  static constexpr float collisionDanger = 100;  // danger of a collision that can't be avoided
  static constexpr float negligibleDanger = 4;   // a road with less danger counts as free
  static float OffsetOf(int lane) { return laneSpacing * float(lane - lanes / 2); }
  static size_t LaneAt(float offset) {
    return size_t(engine::Clamp(int(std::lround(offset / laneSpacing)) + lanes / 2, 0, lanes - 1));
  }

  // Returns where the car will be at a step if it changes to the lane: it reacts with a delay, then crosses over.
  float PredictOffset(float laneOffset, int step) const {
    constexpr float reactionTime = .3f;  // s
    constexpr float crossingSpeed = 7;   // m/s
    const float maxMovement = std::max(float(step) * stepDuration - reactionTime, 0.f) * crossingSpeed;
    return carOffset + engine::Clamp(laneOffset - carOffset, -maxMovement, maxMovement);
  }

  // Determines the car's speed, the road that it will cover, and its position across the road.
  void LookAhead(const KovraEngine::DriftCar& car) {
    constexpr float minSpeed = 15;  // m/s; a slow car soon drives faster
    speed = std::max(engine::Magnitude(car.Handling()->velocity()), minSpeed);
    road = RoadAhead(car, 0, speed * stepDuration * steps + 2 * pointSpacing, pointSpacing);
    carOffset = ExtrapolatedOffset(car);
  }

  // Fills `walls`. A wall also blocks the lanes in which the car's side would touch it.
  void FindWalls() {
    constexpr float height = .6f;  // m above the ground
    constexpr int lanesPerHalfCar = 3;
    walls.assign(road.size(), {});
    for (size_t i = 0; i + 1 < road.size(); ++i)
      for (int lane = -lanesPerHalfCar; lane < lanes + lanesPerHalfCar; ++lane) {
        const Vector3 start = PositionBeside(road[i], OffsetOf(lane), height);
        const Vector3 path = PositionBeside(road[i + 1], OffsetOf(lane), height) - start;
        if (!engine::Physics::Raycast(start, path, engine::Magnitude(path), LayerMasks::EngineWall)) continue;
        const int first = std::max(lane - lanesPerHalfCar, 0), last = std::min(lane + lanesPerHalfCar, lanes - 1);
        for (int blocked = first; blocked <= last; ++blocked) walls[i][size_t(blocked)] = true;
      }
  }
  float ExtrapolatedOffset(const KovraEngine::DriftCar& car) const {
    constexpr float extrapolation = .1f;  // the car's position is predicted this many s ahead
    if (road.empty()) return 0;
    return LateralOffset(road[0], engine::PositionOf(car) + car.Handling()->velocity() * extrapolation);
  }

  // Fills `vehicles`.
  void FindTraffic(const KovraEngine::DriftCar& car) {
    constexpr float maxDistance = 300;   // m
    constexpr float maxBehind = 5;       // m
    constexpr float halfWidth = 1.1f;    // m
    constexpr float extraLength = 1.4f;  // m; half the difference between a car's length and width
    const Vector3 position = engine::PositionOf(car), carForward = car.object->Transform()->Forward();
    constexpr float eyeDistance = 5, eyeHeight = 3;  // m; position of the camera behind and above the car
    const Vector3 eye = position - carForward * eyeDistance + engine::Vector3Up * eyeHeight;
    vehicles.clear();
    for (const auto& other : engine::SceneObject::AllInScenes<KovraEngine::CivilianCar>()) {
      const Vector3 otherPosition = engine::PositionOf(*other);
      const bool isBehind = engine::Dot(otherPosition - position, carForward) < -maxBehind;
      const bool isTooFar = engine::Distance(otherPosition, position) > maxDistance;
      if (!other->object->IsActive() || isBehind || isTooFar || IsHidden(eye, otherPosition)) continue;
      const auto nearest =
          std::ranges::min_element(road, {}, [&](auto& point) { return engine::SqrMagnitude(point.Position - otherPosition); });
      if (nearest == road.end()) continue;
      const Vector3 forward = nearest->Forward, right = RightOf(forward);
      const Vector3 velocity = other->RB() ? other->RB()->Velocity() : engine::Vector3Zero;
      const float sideways = std::abs(engine::Dot(other->object->Transform()->Forward(), right));  // 1: it stands across the road
      vehicles.push_back({
          .distanceAhead = float(nearest - road.begin()) * pointSpacing + engine::Dot(otherPosition - nearest->Position, forward),
          .lateralOffset = LateralOffset(*nearest, otherPosition),
          .speed = engine::Dot(velocity, forward),
          .lateralSpeed = engine::Dot(velocity, right),
          .halfWidth = halfWidth + extraLength * sideways,
      });
    }
  }
  static bool IsHidden(Vector3 eye, Vector3 position) {
    constexpr float height = 1.2f;  // a car is visible over a crest if a point this many m above the road is
    const Vector3 lineOfSight = position + engine::Vector3Up * height - eye;
    return bool(engine::Physics::Raycast(
        eye, lineOfSight, engine::Magnitude(lineOfSight), LayerMasks::EngineWall | LayerMasks::EngineGround));
  }

  // Returns the danger of being at this lateral offset at the given step.
  float Danger(int step, float lateralOffset) const {
    constexpr float ownSide = 2;           // m to the right of the driving line, where the car drives on an empty road
    constexpr float otherSideCost = .03f;  // cost per m of distance from the own side, since the other side has oncoming traffic
    constexpr float carLength = 5.5f;      // m between the centres of two cars that touch, one behind the other
    constexpr float safeGap = 1;           // m to the side
    constexpr float gapCost = 3;           // cost per m by which the gap is too small
    const float time = float(step) * stepDuration;
    const float start = speed * time;  // m along the road
    const float end = start + speed * stepDuration;
    float danger = otherSideCost * std::abs(lateralOffset - ownSide);
    for (const Vehicle& vehicle : vehicles) {
      const float startDistance = vehicle.distanceAhead + vehicle.speed * time - start;
      const float endDistance = vehicle.distanceAhead + vehicle.speed * (time + stepDuration) - end;
      if (std::min(startDistance, endDistance) > carLength || std::max(startDistance, endDistance) < -carLength) continue;
      const float gap = GapBeside(vehicle, time, lateralOffset);
      danger += gap < 0 ? collisionDanger : std::max(safeGap - gap, 0.f) * gapCost;
    }
    return HasWall(start, end, LaneAt(lateralOffset)) ? danger + collisionDanger : danger;
  }
  // Returns the distance in m between the sides of the own car and another one after `time` seconds; below 0 if they overlap.
  static float GapBeside(const Vehicle& vehicle, float time, float lateralOffset) {
    constexpr float halfWidth = 1.2f;    // m; of the own car
    constexpr float maxLateralTime = 1;  // other cars are expected to move sideways for at most this many s
    const float otherOffset = vehicle.lateralOffset + vehicle.lateralSpeed * std::min(time, maxLateralTime);
    return std::abs(otherOffset - lateralOffset) - halfWidth - vehicle.halfWidth;
  }
  // start, end: m along the road
  bool HasWall(float start, float end, size_t lane) const {
    for (size_t i = size_t(start / pointSpacing); i <= size_t(end / pointSpacing) && i < walls.size(); ++i)
      if (walls[i][lane]) return true;
    return false;
  }

  // Considers up to 160 m of road. A slow car looks less far ahead.
  bool IsStraight() const {
    constexpr size_t maxPoints = 9;
    constexpr float minAlignment = .995f;  // cosine of 6 degrees
    if (road.empty()) return false;
    const RoadPoint& last = road[std::min(road.size(), maxPoints) - 1];
    return engine::Dot(road.front().Forward, last.Forward) > minAlignment;
  }

  std::vector<RoadPoint> road;
  std::vector<std::array<bool, lanes>> walls;  // for each point of the road, which lanes are blocked by a wall
  std::vector<Vehicle> vehicles;
  float speed = 0;  // m/s
  float carOffset = 0;
  float chosenOffset = 0;
  bool isBlocked = false;
  bool isOpen = false;
};
