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
// who accept scratches; those who avoid them use FreeLaneFinder. Lanes are in m to the right of the driving line.
class DangerAvoider {
 public:
  explicit DangerAvoider(float frameTime) : frameTime(frameTime) {}

  // Returns the best lane. Call this once per frame.
  //   preferredLane   the player's lane if there are no dangers
  //   detourCost      cost per m of distance from the preferred lane. A danger that the car would overlap by 1 m costs 1, or 2 if
  //                   it is near.
  float ChooseLane(const KovraEngine::DriftCar& car, float preferredLane, float detourCost) {
    FindObjects();
    const float speed = engine::Magnitude(car.Handling()->velocity());
    const std::vector<DangerOnRoad> dangers = FindDangersOnRoad(car, speed);
    const std::vector<RoadPoint> road = RoadAhead(car, /*start=*/10, /*end=*/30 + speed, /*spacing=*/20);  // the next second or so
    const bool isFree = dangers.empty() && BarrierUrgency(road, preferredLane) == 0;
    if (isFree) {
      lastLane = preferredLane;
      return lastLane;
    }

    constexpr float maxOffset = 6, step = 1;  // m
    constexpr float barrierCost = 3;          // cost of a barrier directly ahead
    constexpr float changeCost = .1f;         // cost per m of distance from the last lane, so that the player doesn't waver
    float best = preferredLane;
    float minCost = engine::Infinity;
    for (float lane = -maxOffset; lane <= maxOffset; lane += step) {
      float cost = std::abs(lane - preferredLane) * detourCost + std::abs(lane - lastLane) * changeCost;
      cost += barrierCost * BarrierUrgency(road, lane);
      for (const DangerOnRoad& danger : dangers) cost += CostOf(danger, lane, speed);
      if (cost >= minCost) continue;
      best = lane;
      minCost = cost;
    }
    lastLane = best;
    return lastLane;
  }

 private:
  using Vector3 = engine::Vector3;
  static constexpr float carRadius = 1.5f;  // m

  struct Danger {
    Vector3 position;  // where the car will meet it
    float radius;      // m
  };
  struct DangerOnRoad {
    float lane;
    float distance;  // m ahead
    float radius;    // m
  };

  // ---- dangers

  // Finds everything that may be dangerous. Does so only ten times per second, since a search of the scene is slow.
  void FindObjects() {
    constexpr float searchInterval = .1f;  // s
    timeUntilSearch -= frameTime;
    if (timeUntilSearch > 0) return;
    timeUntilSearch = searchInterval;
    rings = engine::SceneObject::AllInScenes<KovraEngine::Gameplay::FormationAttackTargetMarker>();
    rocks = engine::SceneObject::AllInScenes<KovraEngine::AvalancheRock>();
    traffic = engine::SceneObject::AllInScenes<KovraEngine::CivilianCar>();
  }

  std::vector<Danger> FindDangers(const KovraEngine::DriftCar& car, float speed) const {
    constexpr float rockRadius = 3;  // m
    const auto timeToReach = [&](Vector3 position) {
      constexpr float minSpeed = 10;         // m/s
      constexpr float maxExtrapolation = 2;  // s
      return engine::Clamp(engine::Distance(position, engine::PositionOf(car)) / std::max(speed, minSpeed), 0, maxExtrapolation);
    };
    std::vector<Danger> dangers;
    for (const auto& ring : rings)
      if (ring && IsShown(*ring)) dangers.push_back({engine::PositionOf(*ring), ring->DamageRadius});
    for (const auto& rock : rocks) {
      if (!rock || !rock->IsTravelling()) continue;
      const float time = timeToReach(rock->m_SolidRock->Transform()->Position());
      dangers.push_back({PositionAfter(time, *rock), rockRadius});
    }
    for (const auto& other : traffic) {
      if (!other || !other->object->IsActive() || other->IsCrashed()) continue;
      const float time = timeToReach(engine::PositionOf(*other));
      dangers.push_back({PositionAfter(time, *other), carRadius});
    }
    return dangers;
  }
  static bool IsShown(const KovraEngine::Gameplay::FormationAttackTargetMarker& ring) {
    using State = KovraEngine::Gameplay::FormationAttackTargetMarker::State;
    return ring.object->IsActive() && ring.CurrentState() != State::Discarded;
  }
  // Returns where the rock will be after some seconds: a player can see where it rolls.
  static Vector3 PositionAfter(float time, const KovraEngine::AvalancheRock& rock) {
    const auto traveller = rock.m_SolidRock->Get<Norv::Splines::SplineTraveller>();
    return traveller->Spline()->GetPoint(std::min((traveller->Time() + time) / traveller->Duration(), 1.f));
  }
  static Vector3 PositionAfter(float time, const KovraEngine::CivilianCar& other) {
    const Vector3 velocity = other.RB() ? other.RB()->Velocity() : engine::Vector3Zero;
    return engine::PositionOf(other) + velocity * time;
  }

  // Returns the dangers that the car will soon reach.
  std::vector<DangerOnRoad> FindDangersOnRoad(const KovraEngine::DriftCar& car, float speed) const {
    constexpr float minDistance = 3;           // m; nearer dangers can't be avoided any more
    const float maxDistance = 20 + speed * 2;  // m
    const Vector3 position = engine::PositionOf(car), forward = car.object->Transform()->Forward();
    std::vector<DangerOnRoad> dangers;
    for (const Danger& danger : FindDangers(car, speed)) {
      const float distance = engine::Dot(danger.position - position, forward);
      if (distance < minDistance || distance > maxDistance) continue;
      RoadPoint point;
      if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, point)) continue;
      dangers.push_back({.lane = LateralOffset(point, danger.position), .distance = distance, .radius = danger.radius});
    }
    return dangers;
  }

  static float CostOf(const DangerOnRoad& danger, float lane, float speed) {
    constexpr float maxOverlap = 3;  // m
    const float overlap = danger.radius + carRadius - std::abs(danger.lane - lane);
    const bool isNear = danger.distance < speed;  // reached within a second
    return engine::Clamp(overlap, 0, maxOverlap) * (isNear ? 2.f : 1.f);
  }

  // ---- barriers

  // Returns how urgently the lane must be left because of a barrier: 0 if it is free, 1 for a barrier directly ahead.
  static float BarrierUrgency(const std::vector<RoadPoint>& road, float lane) {
    constexpr float halfCar = 1.2f;  // m
    for (size_t i = 0; i + 1 < road.size(); ++i) {
      const bool isBlocked = HasBarrier(road[i], road[i + 1], lane - halfCar) || HasBarrier(road[i], road[i + 1], lane + halfCar);
      if (isBlocked) return 1 - float(i) / float(road.size());  // less for a barrier further ahead
    }
    return 0;
  }
  static bool HasBarrier(const RoadPoint& from, const RoadPoint& to, float lane) {
    constexpr float height = .5f;  // m above the road
    const Vector3 start = PositionBeside(from, lane, height);
    const Vector3 path = PositionBeside(to, lane, height) - start;
    return bool(engine::Physics::Raycast(start, path, engine::Magnitude(path), LayerMasks::EngineWall));
  }

  const float frameTime;  // s
  float lastLane = 0;     // the last choice

  // ---- set by FindObjects
  float timeUntilSearch = 0;  // s
  std::vector<engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker>> rings;
  std::vector<engine::Ref<KovraEngine::AvalancheRock>> rocks;
  std::vector<engine::Ref<KovraEngine::CivilianCar>> traffic;
};
