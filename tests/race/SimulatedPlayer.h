#pragma once
#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <string>
#include <vector>
#include "core/Layers.h"
#include "core/splines/SplineTraveller.h"
#include "engine/input/Input.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/window/Screen.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/FreeLaneFinder.h"

enum class Hands { Tap, Drag, PressKeys };

// The abilities of a simulated player.
struct Skill {
  float reactionTime = .2f;      // s
  float steeringError = .03f;    // maximum in radians; an error lasts about a second
  bool avoidsDangers = false;    // target rings on the road, rocks, traffic and barriers
  bool ramsTargets = false;      // and saves boost for them and for the finish
  bool keepsDrifting = false;    // steers further into bends than necessary, so that the car keeps drifting
  bool avoidsScratches = false;  // looks far ahead, keeps to a free lane, and brakes if there is none
};
constexpr Skill practised{.avoidsDangers = true, .ramsTargets = true}, clumsy{.reactionTime = .35f, .steeringError = .12f};
constexpr Skill drifting{.avoidsDangers = true, .ramsTargets = true, .keepsDrifting = true};
constexpr Skill careful{.reactionTime = .25f, .steeringError = .01f, .avoidsScratches = true};
constexpr Skill nobody{.reactionTime = 1000};  // never acts
inline Skill SkillNamed(const std::string& name) {
  static const std::map<std::string, Skill> skills{
      {"practised", practised}, {"drifting", drifting}, {"careful", careful}, {"clumsy", clumsy}, {"nobody", nobody}};
  return skills.at(name);
}

// A simulated player who steers by touch or keys, looks about a second ahead along the road, and reacts with a delay.
class SimulatedPlayer {
 public:
  SimulatedPlayer(Hands hands, float frameTime, Skill skill = {})
      : hands(hands), frameTime(frameTime), skill(skill), reactionFrames(size_t(std::lround(skill.reactionTime / frameTime))) {
    UserSettingsData::SetSteerControls(hands == Hands::Drag ? UserSettingsData::Steering::Drag : UserSettingsData::Steering::Tap);
  }
  ~SimulatedPlayer() { engine::Input::ReleaseAll(); }

  void Drive(const KovraEngine::DriftCar& car) {
    perceived.push_back(skill.avoidsScratches ? SafeLane(car) : SteeringAngle(car) + SteeringError());
    if (perceived.size() <= reactionFrames) return;
    const float angle = skill.avoidsScratches ? AngleToLane(car, perceived.front()) + SteeringError() : perceived.front();
    perceived.pop_front();
    if (hands == Hands::Drag) return DragFinger(angle);
    holdTime -= frameTime;
    if (holdTime <= 0) HoldDirection(DirectionOf(angle));
    if (hands != Hands::PressKeys) return;
    if (skill.avoidsScratches) ControlSpeed(*car.Handling());
    else if (IsCareful()) {
      if (ShouldBrake(car, angle)) Press(engine::Key::Down);
    } else if (ShouldBoost(car)) Press(engine::Key::Up);
  }
  void ReleaseControls() {
    direction = 0;
    fingerX = .5f;
    if (hands == Hands::PressKeys) {
      engine::Input::KeyUp(engine::Key::Left);
      engine::Input::KeyUp(engine::Key::Right);
    } else engine::Input::TouchUp(1);
  }

 private:
  using Vector3 = engine::Vector3;
  // Something to avoid, and the distance in m to keep from it.
  struct Danger {
    Vector3 position;
    float radius;
  };

  // ---- perception

  float SteeringError() {  // radians; the player notices an error only after a while
    errorTime -= frameTime;
    if (errorTime <= 0) {
      errorTime = engine::Random::Range(.4f, 1.2f);
      steeringError = engine::Random::Range(-skill.steeringError, skill.steeringError);
    }
    return steeringError;
  }

  float SteeringAngle(const KovraEngine::DriftCar& car) {  // radians to the right that the car must still turn
    KovraEngine::AISteering::AheadPointData ahead;
    constexpr float extrapolation = .5f;  // s by which the car's sideways movement is extrapolated
    constexpr float aimingDistance = 12;  // m from a target at which the player aims straight at it
    const Vector3 velocity = car.Handling()->velocity();
    const Vector3 position = car.object->Transform()->Position();
    const float speed = engine::Magnitude(velocity);
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(12 + speed * .9f, ahead)) return 0;
    target = skill.ramsTargets ? FindTarget(car) : nullptr;
    const auto angleTo = [&](Vector3 direction) { return AngleTo(car, direction, .25f); };
    const Vector3 pathToTarget = target ? PathToMeet(car, *target) : engine::Vector3Zero;
    if (target && engine::Magnitude(pathToTarget) < aimingDistance) return angleTo(pathToTarget);

    float lateralOffset = 0;  // m to the right of the road's middle
    KovraEngine::AISteering::AheadPointData targetRoad;
    if (target &&
        car.Navigator()->TryFindPointAheadOnSteeringPath(engine::Distance(engine::PositionOf(*target), position), targetRoad))
      lateralOffset = engine::Clamp(LateralOffset(engine::PositionOf(*target) - targetRoad.Position, targetRoad.Forward), -8, 8);
    if (skill.avoidsDangers) lateralOffset = ChooseFreeLane(car, speed, lateralOffset);
    const float carOffset =
        LateralOffset(position + velocity * extrapolation - ahead.NavigatorPositionOnPath, car.GetPlanarTrackForward());
    const bool looksForRamps = skill.avoidsDangers && GameEngine::currentRace->IsModeAirtime();
    if (looksForRamps) lateralOffset += NextRamp(car, speed * 2.5f) - DrivingLineOffset(car, 12 + speed * .9f);

    float correction = .4f;  // share of the distance to the lane that is added, so that the car reaches it sooner
    if (target) correction = 1;
    else if (lateralOffset == 0 && !looksForRamps) correction = 0;
    const Vector3 aim = ahead.Position +
        engine::Cross(engine::Vector3Up, ahead.Forward) * (lateralOffset + (lateralOffset - carOffset) * correction);
    return angleTo(aim - position) + (skill.keepsDrifting ? DriftSteering(car) : 0);
  }

  // Returns the lateral offset of the driving line, in m to the right, at a distance ahead.
  static float DrivingLineOffset(const KovraEngine::DriftCar& car, float distance) {
    KovraEngine::AISteering::AheadPointData point;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, point) || !point.NodeA) return 0;
    const NodeWidth road = point.NodeA->width.BetweenLines();
    return -LateralOffset(road.leftDirection * road.left + road.rightDirection * road.right, point.Forward) / 2;
  }

  // Returns the lateral offset of the next ramp in m, or 0. The driving line leads to the side only where there is a ramp.
  static float NextRamp(const KovraEngine::DriftCar& car, float range) {
    constexpr float step = 20, minOffset = 3;  // m
    for (float distance = 0; distance < range; distance += step)
      if (const float offset = DrivingLineOffset(car, distance); std::abs(offset) > minOffset) return offset;
    return 0;
  }

  // Returns additional steering while the car drifts too little in a bend.
  static float DriftSteering(const KovraEngine::DriftCar& car) {
    constexpr float minSpeed = 20, lookAhead = .7f;                        // m/s; s
    constexpr float minBend = .1f, minDriftAngle = .3f, extraAngle = .3f;  // radians
    const auto angleBetween = [](Vector3 from, Vector3 to) {
      return std::remainder(std::atan2(to.x, to.z) - std::atan2(from.x, from.z), 2 * std::numbers::pi_v<float>);
    };
    const Vector3 velocity = car.Handling()->velocity();
    const float speed = engine::Magnitude(velocity);
    KovraEngine::AISteering::AheadPointData ahead;
    if (speed < minSpeed || !car.Navigator()->TryFindPointAheadOnSteeringPath(speed * lookAhead, ahead)) return 0;
    const float bend = angleBetween(velocity, ahead.Forward), side = bend > 0 ? 1.f : -1.f;
    return std::abs(bend) > minBend && side * angleBetween(velocity, car.object->Transform()->Forward()) < minDriftAngle
        ? side * extraAngle
        : 0;
  }

  // extrapolation: s for which the car's current rotation continues.
  static float AngleTo(const KovraEngine::DriftCar& car, Vector3 direction, float extrapolation) {
    const Vector3 velocity = car.Handling()->velocity(), forward = car.object->Transform()->Forward();
    const Vector3 heading = engine::Magnitude(velocity) > 5 ? engine::Normalized(velocity) + forward : forward;
    return std::remainder(std::atan2(direction.x, direction.z) - std::atan2(heading.x, heading.z), 2 * std::numbers::pi_v<float>) -
        extrapolation * car.Handling()->carRB->AngularVelocity().y;
  }

  // Returns the lane to follow, in m to the right of the road's centre. Drive() delays it, since players react late to other cars,
  // but then steers towards it without delay, since they anticipate bends and the movement of their own car.
  float SafeLane(const KovraEngine::DriftCar& car) {
    searchTime -= frameTime;
    if (searchTime <= 0) {
      searchTime = .1f;
      lane = freeLaneFinder.Choose(car);
    }
    return lane;
  }
  static float AngleToLane(const KovraEngine::DriftCar& car, float lane) {
    constexpr float lookAhead = .7f;  // s
    KovraEngine::AISteering::AheadPointData ahead;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(car.Handling()->VelocityMagnitude() * lookAhead, ahead)) return 0;
    return AngleTo(car, ahead.Position + engine::Cross(engine::Vector3Up, ahead.Forward) * lane - engine::PositionOf(car), .05f);
  }

  // Returns the vector to the position where the car will meet the other one.
  static Vector3 PathToMeet(const KovraEngine::DriftCar& car, const KovraEngine::DriftCar& other) {
    const Vector3 path = engine::PositionOf(other) - engine::PositionOf(car), velocity = other.Handling()->velocity();
    const float closingSpeed = engine::Dot(car.Handling()->velocity() - velocity, engine::Normalized(path));
    return path + velocity * std::min(engine::Magnitude(path) / std::max(closingSpeed, 1.f), 1.f);
  }

  // Returns how far a vector leads to the right of `forward`, in m.
  static float LateralOffset(Vector3 vector, Vector3 forward) {
    return engine::Dot(vector, engine::Cross(engine::Vector3Up, forward));
  }

  // Returns the nearest target ahead, or null if none is near.
  static engine::Ref<KovraEngine::DriftCar> FindTarget(const KovraEngine::DriftCar& car) {
    engine::Ref<KovraEngine::DriftCar> nearest;
    float minDistance = 45;  // m
    for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || !rival->isTakedownTarget || rival->IsDead() || !rival->object->IsActive()) continue;
      const Vector3 offset = rival->object->Transform()->Position() - car.object->Transform()->Position();
      if (engine::Magnitude(offset) < minDistance && engine::Dot(offset, car.object->Transform()->Forward()) > 0) {
        nearest = rival;
        minDistance = engine::Magnitude(offset);
      }
    }
    return nearest;
  }

  std::vector<Danger> FindDangers(const KovraEngine::DriftCar& car, float speed) {
    using namespace KovraEngine;
    std::vector<Danger> dangers;
    searchTime -= frameTime;
    if (searchTime <= 0) {
      searchTime = .1f;
      rings = engine::SceneObject::AllInScenes<Gameplay::FormationAttackTargetMarker>();
      rocks = engine::SceneObject::AllInScenes<AvalancheRock>();
      traffic = engine::SceneObject::AllInScenes<CivilianCar>();
    }
    for (const auto& ring : rings)
      if (ring && ring->object->IsActive() && ring->CurrentState() != Gameplay::FormationAttackTargetMarker::State::Discarded)
        dangers.push_back({ring->object->Transform()->Position(), ring->DamageRadius});
    const auto timeToReach = [&](Vector3 position) {
      return engine::Clamp(engine::Distance(position, car.object->Transform()->Position()) / std::max(speed, 10.f), 0, 2);
    };
    for (const auto& rock : rocks) {
      if (!rock || !rock->IsTravelling()) continue;
      const auto traveller = rock->m_SolidRock->Get<Norv::Splines::SplineTraveller>();  // a player can see where the rock rolls
      const float meetingTime = traveller->Time() + timeToReach(engine::PositionOf(*traveller));
      dangers.push_back({traveller->Spline()->GetPoint(std::min(meetingTime / traveller->Duration(), 1.f)), 3});
    }
    for (const auto& other : traffic) {
      if (!other || !other->object->IsActive() || other->IsCrashed()) continue;
      const Vector3 position = other->object->Transform()->Position(),
                    velocity = other->RB() ? other->RB()->Velocity() : Vector3(0);
      dangers.push_back({position + velocity * timeToReach(position), 1.5f});
    }
    return dangers;
  }

  // Returns how soon a barrier blocks the lane: 0 if the lane is free, 1 for a barrier directly ahead.
  static float BarrierCloseness(const std::vector<KovraEngine::AISteering::AheadPointData>& road, float lane) {
    constexpr float halfCar = 1.2f, height = .5f;  // m
    const auto pointAt = [&](size_t i, float offset) {
      return road[i].Position + engine::Cross(engine::Vector3Up, road[i].Forward) * offset + engine::Vector3Up * height;
    };
    for (size_t i = 0; i + 1 < road.size(); ++i)
      for (float offset : {lane - halfCar, lane + halfCar}) {
        const Vector3 start = pointAt(i, offset), path = pointAt(i + 1, offset) - start;
        if (engine::Physics::Raycast(start, path, engine::Magnitude(path), LayerMasks::EngineWall))
          return 1 - float(i) / float(road.size());
      }
    return 0;
  }

  // Returns the best lane, in m to the right of the road's centre. Keeps it in mind, so that the player doesn't waver.
  float ChooseFreeLane(const KovraEngine::DriftCar& car, float speed, float preferredLane) {
    constexpr float maxOffset = 6, step = 1, carRadius = 1.5f;  // m
    constexpr float barrierCost = 3;
    constexpr float changeCost = .1f;              // per m from the last lane
    const float detourCost = target ? .4f : .05f;  // per m from the preferred lane
    std::vector<Danger> dangers;                   // x: m to the right of the road's centre; z: m ahead
    for (const Danger& danger : FindDangers(car, speed)) {
      const Vector3 offset = danger.position - car.object->Transform()->Position();
      const float distance = engine::Dot(offset, car.object->Transform()->Forward());
      KovraEngine::AISteering::AheadPointData ahead;
      if (distance < 3 || distance > 20 + speed * 2 || !car.Navigator()->TryFindPointAheadOnSteeringPath(distance, ahead)) continue;
      dangers.push_back({{LateralOffset(danger.position - ahead.Position, ahead.Forward), 0, distance}, danger.radius});
    }

    std::vector<KovraEngine::AISteering::AheadPointData> road;  // the next second or so
    for (float distance = 10; distance < 30 + speed; distance += 20)
      if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, road.emplace_back())) road.pop_back();
    if (dangers.empty() && BarrierCloseness(road, preferredLane) == 0) {
      lane = preferredLane;
      return lane;
    }

    float best = preferredLane;
    float minCost = engine::Infinity;
    for (float offset = -maxOffset; offset <= maxOffset; offset += step) {
      float cost = std::abs(offset - preferredLane) * detourCost + std::abs(offset - lane) * changeCost;
      cost += barrierCost * BarrierCloseness(road, offset);
      for (const Danger& danger : dangers) {
        const float overlap = danger.radius + carRadius - std::abs(danger.position.x - offset);
        const bool isNear = danger.position.z < speed;  // reached within a second
        cost += engine::Clamp(overlap, 0, 3) * (isNear ? 2.f : 1.f);
      }
      if (cost < minCost) {
        best = offset;
        minCost = cost;
      }
    }
    lane = best;
    return lane;
  }

  bool ShouldBoost(const KovraEngine::DriftCar& car) const {
    constexpr float rammingDistance = 22;  // m
    const float meter = car.Handling()->BoostMeter();
    if (car.Handling()->IsBoosting()) return false;
    if (target)
      return meter > (engine::Distance(engine::PositionOf(*target), engine::PositionOf(car)) < rammingDistance ? .1f : .7f);
    const bool isNearEnd = car.TrackProgressP() > .88f && car.TrackProgressP() < 1;  // above 1 on endless roads
    return meter > .6f || (skill.ramsTargets && isNearEnd && meter > .2f);
  }

  // Brakes if no lane is free, and boosts back to a good speed on an open road, since time is limited, too.
  void ControlSpeed(const KovraEngine::DriftHandling& car) const {
    constexpr float minSpeed = 30, goodSpeed = 60;  // m/s
    if (freeLaneFinder.IsBlocked()) {
      if (!car.IsBraking() && car.VelocityMagnitude() > minSpeed) Press(engine::Key::Down);
    } else if (freeLaneFinder.IsOpen() && !car.IsBoosting() && car.BoostMeter() > .3f && car.VelocityMagnitude() < goodSpeed)
      Press(engine::Key::Up);
  }

  // True in races with a damage limit, for players who look out for dangers.
  bool IsCareful() const { return skill.avoidsDangers && GameEngine::currentRace->damageLimit > 0; }
  static bool ShouldBrake(const KovraEngine::DriftCar& car, float angle) {
    constexpr float maxSpeed = 60;  // m/s
    return !car.Handling()->IsBraking() && car.Handling()->VelocityMagnitude() > maxSpeed && std::abs(angle) > .2f;
  }

  // ---- input

  static void Press(engine::Key key) {
    engine::Input::KeyDown(key);
    engine::Input::KeyUp(key);
  }
  static engine::Vector2 TouchPoint(float x) { return {x * float(engine::Screen::Width()), .3f * float(engine::Screen::Height())}; }
  int DirectionOf(float angle) const {  // 1: right, -1: left, 0: straight on
    const float minAngle = skill.avoidsScratches ? .02f : .06f;
    if (std::abs(angle) <= minAngle) return 0;
    return angle > 0 ? 1 : -1;
  }
  void HoldDirection(int newDirection) {
    if (newDirection == direction) return;
    if (direction != 0) ReleaseControls();
    direction = newDirection;  // held for at least 0.07 s
    holdTime = .07f;
    if (newDirection == 0) return;
    if (hands == Hands::PressKeys) engine::Input::KeyDown(newDirection > 0 ? engine::Key::Right : engine::Key::Left);
    else engine::Input::TouchDown(1, TouchPoint(newDirection > 0 ? .8f : .2f));
  }
  void DragFinger(float angle) {
    if (direction == 0) {
      engine::Input::TouchDown(1, TouchPoint(fingerX));
      direction = 1;
    }
    // At most one screen width per second.
    fingerX += engine::Clamp(.5f + engine::Clamp(angle * .06f, -.12f, .12f) - fingerX, -frameTime, frameTime);
    engine::Input::TouchMove(1, TouchPoint(fingerX));
  }

  Hands hands;
  float frameTime;  // s
  Skill skill;
  size_t reactionFrames;
  std::deque<float> perceived;  // lanes or steering angles to which the player hasn't reacted yet
  std::vector<engine::Ref<KovraEngine::Gameplay::FormationAttackTargetMarker>> rings;
  std::vector<engine::Ref<KovraEngine::AvalancheRock>> rocks;
  std::vector<engine::Ref<KovraEngine::CivilianCar>> traffic;
  float searchTime = 0;     // s until the next search for these dangers
  float steeringError = 0;  // radians
  float errorTime = 0;      // s until the player notices it
  engine::Ref<KovraEngine::DriftCar> target;
  FreeLaneFinder freeLaneFinder;
  float lane = 0;       // chosen lane, in m to the right
  int direction = 0;    // held: -1 left, 1 right
  float holdTime = 0;   // s for which the direction is still held
  float fingerX = .5f;  // fraction of the screen's width
};
