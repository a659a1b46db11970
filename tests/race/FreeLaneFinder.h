#pragma once
#include <array>
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

// The road ahead, as seen by a player who avoids every scratch: finds the lane that stays free of traffic, wrecks and walls for the
// next seconds, if there is one. Considers only objects visible from behind the car, and assumes that all cars keep their velocity.
class FreeLaneFinder {
 public:
  // Returns where to drive, in m to the right of the road's centre. Call it about ten times per second.
  float Choose(const KovraEngine::DriftCar& car) {
    // Costs per m of distance from the last choice and from the car; share by which the last moment counts less than the first.
    constexpr float change = .5f, crossing = .3f, farCountsLess = .9f;
    LookAtRoad(car);
    LookAtTraffic(car);
    float least = engine::Infinity, best = chosen;
    for (int lane = 0; lane < lanes; ++lane) {
      float cost = change * std::abs(At(lane) - chosen) + crossing * std::abs(At(lane) - own), soon = 0;
      for (int moment = 0; moment < moments; ++moment) {
        const float danger = Danger(moment, OnTheWayTo(At(lane), moment));
        cost += danger * (1 - farCountsLess * float(moment) / moments);
        if (moment >= firstToBrakeFor && moment <= lastToBrakeFor) soon += danger;
      }
      if (cost >= least) continue;
      least = cost;
      best = At(lane);
      isBarred = soon >= hit;
    }
    isOpen = least < hardlyAny && IsStraight();
    return chosen = best;
  }
  bool IsBarred() const { return isBarred; }  // the player has to brake
  bool IsOpen() const { return isOpen; }      // the road is straight and free

 private:
  using Vector3 = engine::Vector3;
  struct Thing {
    float ahead, aside;  // m along the road, and to the right of its middle
    float pace, drift;   // m/s, likewise
    float reach;         // m to its sides
  };
  static constexpr int lanes = 29, moments = 14, firstToBrakeFor = 1, lastToBrakeFor = 9;
  static constexpr float apart = .5f, span = .25f, piece = 20;  // m between lanes; s per moment; m of road between two points
  static constexpr float hit = 100, hardlyAny = 4;              // values of danger
  static float At(int lane) { return apart * float(lane - lanes / 2); }
  static Vector3 Right(Vector3 forward) { return engine::Cross(engine::Vector3Up, forward); }

  // Returns where the car will be at a moment if it changes to the lane: it reacts with a delay, then crosses over.
  float OnTheWayTo(float lane, int moment) const {
    constexpr float answers = .3f, crosses = 7;  // s; m/s
    const float moved = std::max(float(moment) * span - answers, 0.f) * crosses;
    return own + engine::Clamp(lane - own, -moved, moved);
  }

  void LookAtRoad(const KovraEngine::DriftCar& car) {
    constexpr float low = .6f, felt = .1f;  // m above the ground; s by which the car's movement is extrapolated
    constexpr int halfCar = 3;              // lanes
    const Vector3 velocity = car.Handling()->velocity();
    speed = std::max(engine::Magnitude(velocity), 15.f);
    road.clear();
    for (float ahead = 0; ahead < speed * span * moments + 2 * piece; ahead += piece)
      if (!car.Navigator()->TryFindPointAheadOnSteeringPath(ahead, road.emplace_back())) road.pop_back();
    walls.assign(road.size(), {});
    own = road.empty() ? 0 : engine::Dot(engine::PositionOf(car) + velocity * felt - road[0].Position, Right(road[0].Forward));
    const auto at = [&](size_t i, int lane) {
      return road[i].Position + Right(road[i].Forward) * At(lane) + engine::Vector3Up * low;
    };
    for (size_t i = 0; i + 1 < road.size(); ++i)
      for (int lane = -halfCar; lane < lanes + halfCar; ++lane) {
        const Vector3 from = at(i, lane), way = at(i + 1, lane) - from;
        if (!engine::Physics::Raycast(from, way, engine::Magnitude(way), LayerMasks::EngineWall)) continue;
        for (int near = std::max(lane - halfCar, 0); near <= std::min(lane + halfCar, lanes - 1); ++near)
          walls[i][size_t(near)] = true;
      }
  }

  void LookAtTraffic(const KovraEngine::DriftCar& car) {
    // m; longer: half the difference between a car's length and width.
    constexpr float far = 300, behind = 5, halfWidth = 1.1f, longer = 1.4f;
    const Vector3 place = engine::PositionOf(car), nose = car.object->Transform()->Forward();
    const Vector3 eye = place - nose * 5.f + engine::Vector3Up * 3.f;
    things.clear();
    for (const auto& other : engine::SceneObject::AllInScenes<KovraEngine::CivilianCar>()) {
      const Vector3 there = engine::PositionOf(*other), sight = there + engine::Vector3Up * 1.2f - eye;
      if (!other->object->IsActive() || engine::Dot(there - place, nose) < -behind || engine::Distance(there, place) > far)
        continue;
      if (engine::Physics::Raycast(eye, sight, engine::Magnitude(sight), LayerMasks::EngineWall | LayerMasks::EngineGround))
        continue;
      const auto nearest = std::ranges::min_element(road, {}, [&](auto& at) { return engine::SqrMagnitude(at.Position - there); });
      if (nearest == road.end()) continue;
      const Vector3 forward = nearest->Forward, right = Right(forward), way = there - nearest->Position;
      const Vector3 velocity = other->RB() ? other->RB()->Velocity() : engine::Vector3Zero;
      things.push_back({float(nearest - road.begin()) * piece + engine::Dot(way, forward), engine::Dot(way, right),
          engine::Dot(velocity, forward), engine::Dot(velocity, right),
          halfWidth + longer * std::abs(engine::Dot(other->object->Transform()->Forward(), right))});
    }
  }

  // Returns the danger of being at this lateral position at the given moment.
  float Danger(int moment, float aside) const {
    constexpr float ownSide = 2, otherSide = .03f;  // m; cost per m of distance from it, since the other side has oncoming traffic
    constexpr float lengths = 5.5f, halfWidth = 1.2f;  // m: along the road, between the centres of two cars that touch; own car
    constexpr float comfort = 1, tight = 3, driftsFor = 1;  // m; cost per m below that; s for which others keep moving sideways
    const float time = float(moment) * span, from = speed * time, to = from + speed * span;
    float danger = otherSide * std::abs(aside - ownSide);
    for (const Thing& thing : things) {
      const float first = thing.ahead + thing.pace * time - from, last = thing.ahead + thing.pace * (time + span) - to;
      if (std::min(first, last) > lengths || std::max(first, last) < -lengths) continue;
      const float room = std::abs(thing.aside + thing.drift * std::min(time, driftsFor) - aside) - halfWidth - thing.reach;
      danger += room < 0 ? hit : std::max(comfort - room, 0.f) * tight;
    }
    const size_t lane = size_t(engine::Clamp(int(std::lround(aside / apart)) + lanes / 2, 0, lanes - 1));
    for (size_t i = size_t(from / piece); i <= size_t(to / piece) && i < walls.size(); ++i)
      if (walls[i][lane]) return danger + hit;
    return danger;
  }

  bool IsStraight() const {
    constexpr size_t far = 8;  // pieces
    return road.size() > far && engine::Dot(road[0].Forward, road[far].Forward) > .995f;
  }

  std::vector<KovraEngine::AISteering::AheadPointData> road;
  std::vector<std::array<bool, lanes>> walls;  // for each piece of road
  std::vector<Thing> things;
  float speed = 0, own = 0, chosen = 0;  // m/s; m to the right
  bool isBarred = false, isOpen = false;
};
