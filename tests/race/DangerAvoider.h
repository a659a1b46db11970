#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "core/Layers.h"
#include "core/splines/SplineTraveller.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/RoadAhead.h"

// Finds a lane around rocks, traffic, barriers, and the rings on the road that show where missiles will hit. For simulated players
// who accept scratches; those who avoid them use FreeLaneFinder.
class DangerAvoider {
 public:
  explicit DangerAvoider(float frameTime) : frameTime(frameTime) {}

  // Call this once per frame. Returns the best lane, and remembers it, so that the player doesn't waver. Lanes are in m to the
  // right of the driving line. detourCost: cost per m of distance from the preferred lane. A danger that the car would overlap by 1
  // m costs 1, or 2 if it is near.
  float ChooseLane(const KovraEngine::DriftCar& car, float preferredLane, float detourCost) {
    constexpr float maxOffset = 6, step = 1;  // m
    constexpr float barrierCost = 3;          // cost of a barrier directly ahead
    constexpr float changeCost = .1f;         // cost per m of distance from the last lane
    const float speed = engine::Magnitude(car.Handling()->velocity());
    const std::vector<DangerOnRoad> dangers = FindDangersOnRoad(car, speed);
    const std::vector<RoadPoint> road = RoadAhead(car, /*start=*/10, /*end=*/30 + speed, /*spacing=*/20);  // the next second or so
    if (dangers.empty() && BarrierUrgency(road, preferredLane) == 0) {
      lastLane = preferredLane;
      return lastLane;
    }

    float best = preferredLane;
    float minCost = engine::Infinity;
    for (float offset = -maxOffset; offset <= maxOffset; offset += step) {
      float cost = std::abs(offset - preferredLane) * detourCost + std::abs(offset - lastLane) * changeCost;
      cost += barrierCost * BarrierUrgency(road, offset);
      for (const DangerOnRoad& danger : dangers) cost += CostOf(danger, offset, speed);
      if (cost >= minCost) continue;
      best = offset;
      minCost = cost;
    }
    lastLane = best;
    return lastLane;
  }

 private:
  using Vector3 = engine::Vector3;
  static constexpr float carRadius = 1.5f;  // m

  struct Danger {
    Vector3 position;
    float radius;  // distance in m to keep from the danger
  };
  struct DangerOnRoad {
    float lateralOffset;  // m to the right of the driving line
    float distance;       // m ahead
    float radius;         // distance in m that the car keeps from the danger
  };

  static float CostOf(const DangerOnRoad& danger, float lane, float speed) {
    constexpr float maxOverlap = 3;  // m
    const float overlap = danger.radius + carRadius - std::abs(danger.lateralOffset - lane);
    const bool isNear = danger.distance < speed;  // reached within a second
    return engine::Clamp(overlap, 0, maxOverlap) * (isNear ? 2.f : 1.f);
  }

  std::vector<DangerOnRoad> FindDangersOnRoad(const KovraEngine::DriftCar& car, float speed) {
    constexpr float minDistance = 3;           // m; nearer dangers can't be avoided any more
    const float maxDistance = 20 + speed * 2;  // m
    const Vector3 position = engine::PositionOf(car), forward = car.object->Transform()->Forward();
    std::vector<DangerOnRoad> dangers;
    for (const Danger& danger : FindDangers(car, speed)) {
      const float distance = engine::Dot(danger.position - position, forward);
      if (distance < minDistance || distance > maxDistance) continue;
      RoadPoint point;
      if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, point)) continue;
      dangers.push_back({LateralOffset(point, danger.position), distance, danger.radius});
    }
    return dangers;
  }

  // Returns all dangers. Moving ones are returned with the position where the car will meet them.
  std::vector<Danger> FindDangers(const KovraEngine::DriftCar& car, float speed) {
    using namespace KovraEngine;
    constexpr float rockRadius = 3;        // m
    constexpr float minSpeed = 10;         // m/s
    constexpr float maxExtrapolation = 2;  // s
    UpdateLists();
    const auto timeToReach = [&](Vector3 position) {
      return engine::Clamp(engine::Distance(position, engine::PositionOf(car)) / std::max(speed, minSpeed), 0, maxExtrapolation);
    };
    std::vector<Danger> dangers;
    for (const auto& ring : rings) {
      const bool isShown = ring && ring->object->IsActive();
      if (isShown && ring->CurrentState() != Gameplay::FormationAttackTargetMarker::State::Discarded)
        dangers.push_back({engine::PositionOf(*ring), ring->DamageRadius});
    }
    for (const auto& rock : rocks) {
      if (!rock || !rock->IsTravelling()) continue;
      const auto traveller = rock->m_SolidRock->Get<Norv::Splines::SplineTraveller>();  // a player can see where the rock rolls
      const float meetingTime = traveller->Time() + timeToReach(engine::PositionOf(*traveller));
      dangers.push_back({traveller->Spline()->GetPoint(std::min(meetingTime / traveller->Duration(), 1.f)), rockRadius});
    }
    for (const auto& other : traffic) {
      if (!other || !other->object->IsActive() || other->IsCrashed()) continue;
      const Vector3 position = engine::PositionOf(*other);
      const Vector3 velocity = other->RB() ? other->RB()->Velocity() : engine::Vector3Zero;
      dangers.push_back({position + velocity * timeToReach(position), carRadius});
    }
    return dangers;
  }
  // Updates the lists of possible dangers ten times per second, since a search of the scene is slow.
  void UpdateLists() {
    constexpr float searchInterval = .1f;  // s
    timeUntilSearch -= frameTime;
    if (timeUntilSearch > 0) return;
    timeUntilSearch = searchInterval;
    rings = engine::SceneObject::AllInScenes<KovraEngine::Gameplay::FormationAttackTargetMarker>();
    rocks = engine::SceneObject::AllInScenes<KovraEngine::AvalancheRock>();
    traffic = engine::SceneObject::AllInScenes<KovraEngine::CivilianCar>();
  }

  // Returns how urgently the lane must be left because of a barrier: 0 if it is free, 1 for a barrier directly ahead.
  static float BarrierUrgency(const std::vector<RoadPoint>& road, float lane) {
    constexpr float halfCar = 1.2f;  // m
    for (size_t i = 0; i + 1 < road.size(); ++i) {
      const bool isBlocked = HasBarrier(road[i], road[i + 1], lane - halfCar) || HasBarrier(road[i], road[i + 1], lane + halfCar);
      if (isBlocked) return 1 - float(i) / float(road.size());  // less for a barrier further ahead
    }
    return 0;
  }
  // lateralOffset: m to the right of the driving line
  static bool HasBarrier(const RoadPoint& from, const RoadPoint& to, float lateralOffset) {
    constexpr float height = .5f;  // m
    const Vector3 start = PositionBeside(from, lateralOffset, height);
    const Vector3 path = PositionBeside(to, lateralOffset, height) - start;
    return bool(engine::Physics::Raycast(start, path, engine::Magnitude(path), LayerMasks::EngineWall));
  }

  std::vector<engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker>> rings;
  std::vector<engine::Ref<KovraEngine::AvalancheRock>> rocks;
  std::vector<engine::Ref<KovraEngine::CivilianCar>> traffic;
  const float frameTime;      // s
  float timeUntilSearch = 0;  // s
  float lastLane = 0;         // the last choice, in m to the right
};
