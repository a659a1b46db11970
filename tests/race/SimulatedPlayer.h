#pragma once
#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <numbers>
#include <optional>
#include <string>
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/DangerAvoider.h"
#include "tests/race/FreeLaneFinder.h"
#include "tests/race/PlayerControls.h"

// The abilities of a simulated player.
struct Skill {
  float reactionTime = .2f;      // s
  float steeringError = .03f;    // maximum in radians; an error lasts about a second
  bool avoidsDangers = false;    // target rings on the road, rocks, traffic and barriers
  bool ramsTargets = false;      // also saves boost for targets and for the finish
  bool keepsDrifting = false;    // steers further into bends than necessary, so that the car keeps drifting
  bool avoidsScratches = false;  // looks far ahead, keeps to a free lane, and brakes if there is none
};
constexpr Skill practised{.avoidsDangers = true, .ramsTargets = true};
constexpr Skill drifting{.avoidsDangers = true, .ramsTargets = true, .keepsDrifting = true};
constexpr Skill careful{.reactionTime = .25f, .steeringError = .01f, .avoidsScratches = true};
constexpr Skill clumsy{.reactionTime = .35f, .steeringError = .12f};
constexpr Skill nobody{.reactionTime = 1000};  // never acts
inline Skill SkillNamed(const std::string& name) {
  static const std::map<std::string, Skill> skills{
      {"practised", practised}, {"drifting", drifting}, {"careful", careful}, {"clumsy", clumsy}, {"nobody", nobody}};
  return skills.at(name);
}

// A simulated player who steers by touch or keys. With keys, the player also boosts and brakes. Looks about a second ahead along
// the road, and reacts with a delay.
class SimulatedPlayer {
 public:
  SimulatedPlayer(SteeringMethod method, float frameTime, Skill skill = {})
      : method(method),
        frameTime(frameTime),
        skill(skill),
        reactionFrames(size_t(std::lround(skill.reactionTime / frameTime))),
        dangerAvoider(frameTime),
        controls(method, frameTime, /*deadZone=*/skill.avoidsScratches ? .02f : .06f) {
    using Setting = UserSettingsData::Steering;
    UserSettingsData::SetSteerControls(method == SteeringMethod::Drag ? Setting::Drag : Setting::Tap);
  }

  // Call this in each frame while the race runs.
  void Drive(const KovraEngine::DriftCar& car) {
    target = skill.ramsTargets ? FindTarget(car) : nullptr;
    const std::optional<float> angle =
        skill.avoidsScratches ? AngleToFreeLane(car) : AfterReaction(AngleToAim(car) + SteeringError());
    if (!angle) return;
    controls.Steer(*angle);
    if (method == SteeringMethod::Keys) ControlSpeed(car, *angle);
  }
  void ReleaseControls() { controls.Release(); }

 private:
  using Vector3 = engine::Vector3;

  // ---- perception. Angles are in radians to the right, lateral offsets in m to the right of the driving line.

  // Returns what the player perceived one reaction time ago, or nothing during the first moments. Players who avoid scratches
  // perceive lanes, all others steering angles.
  std::optional<float> AfterReaction(float value) {
    perceived.push_back(value);
    if (perceived.size() <= reactionFrames) return {};
    const float past = perceived.front();
    perceived.pop_front();
    return past;
  }

  float SteeringError() {  // the player notices an error only after a while
    errorTime -= frameTime;
    if (errorTime <= 0) {
      errorTime = engine::Random::Range(.4f, 1.2f);
      steeringError = engine::Random::Range(-skill.steeringError, skill.steeringError);
    }
    return steeringError;
  }

  // Returns the angle by which the car must still turn to reach a target, a ramp or a free lane, or else to follow the road.
  float AngleToAim(const KovraEngine::DriftCar& car) {
    constexpr float aimingDistance = 12;  // the player aims straight at a target that is less than this many m away
    constexpr float rotationTime = .25f;  // s
    constexpr float minLookAhead = 12;    // m
    constexpr float lookAheadTime = .9f;  // s
    const float speed = engine::Magnitude(car.Handling()->velocity());
    const float lookAhead = minLookAhead + speed * lookAheadTime;  // m
    RoadPoint ahead;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(lookAhead, ahead)) return 0;
    if (target) {
      const Vector3 path = PathToMeet(car, *target);
      if (engine::Magnitude(path) < aimingDistance) return AngleTo(car, path, rotationTime);
    }

    const float lane = ChooseLane(car, ahead, speed, lookAhead);
    const float angle = AngleTo(car, PositionBeside(ahead, lane) - engine::PositionOf(car), rotationTime);
    return angle + (skill.keepsDrifting ? DriftSteering(car) : 0);
  }

  // Returns the lateral offset at which the player aims on the road ahead. lookAhead: distance of that point in m
  float ChooseLane(const KovraEngine::DriftCar& car, const RoadPoint& ahead, float speed, float lookAhead) {
    constexpr float rampSearchTime = 2.5f;  // s
    float lane = target ? LaneOf(car, *target) : 0;
    if (skill.avoidsDangers) {
      const float detourCost = target ? .4f : .05f;  // a player who follows a target leaves its lane only for serious dangers
      lane = dangerAvoider.ChooseLane(car, lane, detourCost);
    }
    const bool looksForRamps = skill.avoidsDangers && GameEngine::currentRace->IsModeAirtime();
    // Ramps are found by their distance from the road's centre, but lanes are relative to the driving line.
    if (looksForRamps) lane += NextRamp(car, speed * rampSearchTime) - DrivingLineOffset(car, lookAhead);
    return lane + (lane - ExtrapolatedOffset(car, ahead)) * LaneCorrection(/*hasLane=*/lane != 0 || looksForRamps);
  }

  // Returns the share of the remaining distance by which the car aims beyond its lane, to reach it sooner. Without a lane, the car
  // just follows the driving line.
  float LaneCorrection(bool hasLane) const {
    if (target) return 1;
    return hasLane ? .4f : 0;
  }

  // Returns the car's lateral offset in half a second if it keeps its velocity, from the place on the driving line beside which it
  // is now.
  static float ExtrapolatedOffset(const KovraEngine::DriftCar& car, const RoadPoint& ahead) {
    constexpr float extrapolation = .5f;  // s
    const Vector3 position = engine::PositionOf(car) + car.Handling()->velocity() * extrapolation;
    return engine::Dot(position - ahead.NavigatorPositionOnPath, RightOf(car.GetPlanarTrackForward()));
  }

  // Returns the lateral offset of a target, limited to the road.
  static float LaneOf(const KovraEngine::DriftCar& car, const KovraEngine::DriftCar& target) {
    constexpr float maxOffset = 8;  // m
    const float distance = engine::Distance(engine::PositionOf(target), engine::PositionOf(car));
    RoadPoint road;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, road)) return 0;
    return engine::Clamp(LateralOffset(road, engine::PositionOf(target)), -maxOffset, maxOffset);
  }

  // Returns how far the driving line lies to the right of the road's centre, in m, at a distance ahead.
  static float DrivingLineOffset(const KovraEngine::DriftCar& car, float distance) {
    RoadPoint point;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(distance, point) || !point.NodeA) return 0;
    const NodeWidth road = point.NodeA->width.BetweenLines();
    const Vector3 lineToCenter = (road.leftDirection * road.left + road.rightDirection * road.right) / 2.f;  // relative to the node
    return -engine::Dot(point.NodeA->object->Transform()->TransformDirection(lineToCenter), RightOf(point.Forward));
  }

  // Returns how far the next ramp lies to the right of the road's centre, in m, or 0. In air time races, the driving line leaves
  // the middle of the road only to lead over a ramp.
  static float NextRamp(const KovraEngine::DriftCar& car, float range) {
    constexpr float step = 20, minOffset = 3;  // m
    for (float distance = 0; distance < range; distance += step)
      if (const float offset = DrivingLineOffset(car, distance); std::abs(offset) > minOffset) return offset;
    return 0;
  }

  // Returns the angle from one direction to another, in the plane of the road.
  static float AngleBetween(Vector3 from, Vector3 to) {
    return std::remainder(std::atan2(to.x, to.z) - std::atan2(from.x, from.z), 2 * std::numbers::pi_v<float>);
  }

  // Returns additional steering while the car drifts too little in a bend.
  static float DriftSteering(const KovraEngine::DriftCar& car) {
    constexpr float minSpeed = 20;                                         // m/s
    constexpr float lookAhead = .7f;                                       // s
    constexpr float minBend = .1f, minDriftAngle = .3f, extraAngle = .3f;  // radians
    const Vector3 velocity = car.Handling()->velocity();
    const float speed = engine::Magnitude(velocity);
    RoadPoint ahead;
    if (speed < minSpeed || !car.Navigator()->TryFindPointAheadOnSteeringPath(speed * lookAhead, ahead)) return 0;
    const float bend = AngleBetween(velocity, ahead.Forward);
    const float side = bend > 0 ? 1.f : -1.f;
    const float driftAngle = side * AngleBetween(velocity, car.object->Transform()->Forward());
    const bool driftsEnough = driftAngle >= minDriftAngle;
    return std::abs(bend) <= minBend || driftsEnough ? 0 : side * extraAngle;
  }

  // Returns the angle from the car's heading to a direction that will be left after rotationTime (s) if the car keeps rotating as
  // now.
  static float AngleTo(const KovraEngine::DriftCar& car, Vector3 direction, float rotationTime) {
    constexpr float minSpeed = 5;  // m/s; the velocity of slower cars has no clear direction
    const Vector3 velocity = car.Handling()->velocity(), forward = car.object->Transform()->Forward();
    const Vector3 heading = engine::Magnitude(velocity) > minSpeed ? engine::Normalized(velocity) + forward : forward;
    return AngleBetween(heading, direction) - rotationTime * car.Handling()->carRB->AngularVelocity().y;
  }

  // Returns the angle by which the car must turn to reach a free lane, for players who avoid scratches. They react late to other
  // cars, but anticipate bends and the movement of their own car.
  std::optional<float> AngleToFreeLane(const KovraEngine::DriftCar& car) {
    constexpr float searchInterval = .1f;  // s
    timeUntilSearch -= frameTime;
    if (timeUntilSearch <= 0) {
      timeUntilSearch = searchInterval;
      freeLane = freeLaneFinder.Choose(car);
    }
    const std::optional<float> lane = AfterReaction(freeLane);
    if (!lane) return {};
    return AngleToLane(car, *lane) + SteeringError();
  }
  static float AngleToLane(const KovraEngine::DriftCar& car, float lane) {
    constexpr float lookAhead = .7f;      // s
    constexpr float rotationTime = .05f;  // s
    RoadPoint ahead;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(car.Handling()->VelocityMagnitude() * lookAhead, ahead)) return 0;
    return AngleTo(car, PositionBeside(ahead, lane) - engine::PositionOf(car), rotationTime);
  }

  // Returns the vector to the position where the car will meet the other one.
  static Vector3 PathToMeet(const KovraEngine::DriftCar& car, const KovraEngine::DriftCar& other) {
    constexpr float maxTime = 1;  // the other car is expected to keep its velocity for at most this many s
    const Vector3 path = engine::PositionOf(other) - engine::PositionOf(car), velocity = other.Handling()->velocity();
    const float closingSpeed = engine::Dot(car.Handling()->velocity() - velocity, engine::Normalized(path));
    return path + velocity * std::min(engine::Magnitude(path) / std::max(closingSpeed, 1.f), maxTime);
  }

  // Returns the nearest target ahead, or null if none is near.
  static engine::Ref<KovraEngine::DriftCar> FindTarget(const KovraEngine::DriftCar& car) {
    engine::Ref<KovraEngine::DriftCar> nearest;
    float minDistance = 45;  // m
    for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || !rival->isTakedownTarget || rival->IsDead() || !rival->object->IsActive()) continue;
      const Vector3 offset = engine::PositionOf(*rival) - engine::PositionOf(car);
      const bool isAhead = engine::Dot(offset, car.object->Transform()->Forward()) > 0;
      if (!isAhead || engine::Magnitude(offset) >= minDistance) continue;
      nearest = rival;
      minDistance = engine::Magnitude(offset);
    }
    return nearest;
  }

  // ---- speed

  void ControlSpeed(const KovraEngine::DriftCar& car, float angle) const {
    const bool mustSpareCar = skill.avoidsDangers && GameEngine::currentRace->damageLimit > 0;
    if (skill.avoidsScratches) KeepSafeSpeed(*car.Handling());
    else if (mustSpareCar) BrakeBeforeBend(*car.Handling(), angle);
    else if (ShouldBoost(car)) PlayerControls::Press(engine::Key::Up);
  }

  bool ShouldBoost(const KovraEngine::DriftCar& car) const {
    constexpr float rammingDistance = 22;                 // m
    constexpr float boostToRam = .1f, boostToHunt = .7f;  // shares of the boost meter; boost is saved for the hit
    constexpr float usualBoost = .6f, boostAtEnd = .2f;
    constexpr float lastPart = .88f;  // share of the road after which saving boost is pointless
    const float meter = car.Handling()->BoostMeter();
    if (car.Handling()->IsBoosting()) return false;
    if (target) {
      const float distance = engine::Distance(engine::PositionOf(*target), engine::PositionOf(car));
      return meter > (distance < rammingDistance ? boostToRam : boostToHunt);
    }
    const bool isNearEnd = car.TrackProgressP() > lastPart && car.TrackProgressP() < 1;  // above 1 on endless roads
    return meter > usualBoost || (skill.ramsTargets && isNearEnd && meter > boostAtEnd);
  }

  // Brakes if no lane is free, and boosts back to a good speed on an open road, since time is limited, too.
  void KeepSafeSpeed(const KovraEngine::DriftHandling& car) const {
    constexpr float minSpeed = 30, goodSpeed = 60;  // m/s
    constexpr float minBoost = .3f;                 // share of the boost meter
    if (freeLaneFinder.IsBlocked()) {
      if (!car.IsBraking() && car.VelocityMagnitude() > minSpeed) PlayerControls::Press(engine::Key::Down);
    } else if (freeLaneFinder.IsOpen() && !car.IsBoosting() && car.BoostMeter() > minBoost && car.VelocityMagnitude() < goodSpeed)
      PlayerControls::Press(engine::Key::Up);
  }

  static void BrakeBeforeBend(const KovraEngine::DriftHandling& car, float angle) {
    constexpr float maxSpeed = 60;   // m/s
    constexpr float maxAngle = .2f;  // largest angle that needs no braking
    if (!car.IsBraking() && car.VelocityMagnitude() > maxSpeed && std::abs(angle) > maxAngle)
      PlayerControls::Press(engine::Key::Down);
  }

  const SteeringMethod method;
  const float frameTime;  // s
  const Skill skill;
  const size_t reactionFrames;
  std::deque<float> perceived;  // free lanes or steering angles to which the player hasn't reacted yet
  float steeringError = 0;
  float errorTime = 0;  // s until the player notices the steering error
  engine::Ref<KovraEngine::DriftCar> target;
  DangerAvoider dangerAvoider;
  FreeLaneFinder freeLaneFinder;
  float freeLane = 0;
  float timeUntilSearch = 0;  // s until the next search for a free lane
  PlayerControls controls;
};
