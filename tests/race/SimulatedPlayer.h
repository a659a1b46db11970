#pragma once
#include <cmath>
#include <deque>
#include <optional>
#include "game/profile/UserSettingsData.h"
#include "tests/race/DangerAvoider.h"
#include "tests/race/FreeLaneFinder.h"
#include "tests/race/PlayerControls.h"
#include "tests/race/Skill.h"
#include "tests/race/SteeringAim.h"

// A simulated player who steers by touch or keys. With keys, the player also boosts and brakes. Looks about a second ahead along
// the road, and reacts with a delay. Angles are in radians to the right, lanes in m to the right of the driving line.
class SimulatedPlayer {
  using Car = KovraEngine::DriftCar;
  using Target = engine::Ref<Car>;  // null: no target is near

 public:
  SimulatedPlayer(SteeringMethod method, float frameTime, Skill skill = {})
      : method(method),
        frameTime(frameTime),
        skill(skill),
        controls(method, frameTime, /*deadZone=*/skill.avoidsScratches ? .02f : .06f),
        reactionFrames(size_t(std::lround(skill.reactionTime / frameTime))),
        dangerAvoider(frameTime) {
    using Setting = UserSettingsData::Steering;
    UserSettingsData::SetSteerControls(method == SteeringMethod::Drag ? Setting::Drag : Setting::Tap);
  }

  // Call this in each frame while the race runs.
  void Drive(const Car& car) {
    const Target target = skill.ramsTargets ? FindTarget(car) : nullptr;
    const std::optional<float> angle =
        skill.avoidsScratches ? AngleToFreeLane(car) : AfterReaction(AngleToAim(car, target) + SteeringError());
    if (!angle) return;
    controls.Steer(*angle);
    if (method == SteeringMethod::Keys) ControlSpeed(car, *angle, target);
  }
  void ReleaseControls() { controls.Release(); }

 private:
  // ---- reaction

  // Returns the value of one reaction time ago, or nothing during the first moments. Call this once in each frame.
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

  // ---- steering of players who avoid scratches

  // Returns the angle by which the car must turn to reach a free lane. The players react late to other cars, but anticipate bends
  // and the movement of their own car.
  std::optional<float> AngleToFreeLane(const Car& car) {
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

  static float AngleToLane(const Car& car, float lane) {
    constexpr float lookAhead = .7f;      // s
    constexpr float rotationTime = .05f;  // s
    RoadPoint ahead;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(car.Handling()->VelocityMagnitude() * lookAhead, ahead)) return 0;
    return AngleTo(PositionBeside(ahead, lane) - engine::PositionOf(car), car, rotationTime);
  }

  // ---- steering of all other players

  // Returns the angle by which the car must turn to reach a target, a ramp or a lane without dangers, or else to follow the road.
  float AngleToAim(const Car& car, const Target& target) {
    constexpr float aimingDistance = 12;  // m; the player aims straight at a target that is nearer
    constexpr float rotationTime = .25f;  // s
    constexpr float minLookAhead = 12;    // m
    constexpr float lookAheadTime = .9f;  // s
    const float lookAhead = minLookAhead + engine::Magnitude(car.Handling()->velocity()) * lookAheadTime;  // m
    RoadPoint ahead;
    if (!car.Navigator()->TryFindPointAheadOnSteeringPath(lookAhead, ahead)) return 0;
    if (target) {
      const engine::Vector3 path = PathToMeet(*target, car);
      if (engine::Magnitude(path) < aimingDistance) return AngleTo(path, car, rotationTime);
    }

    const engine::Vector3 aim = PositionBeside(ahead, ChooseLane(car, target, ahead, lookAhead));
    const float angle = AngleTo(aim - engine::PositionOf(car), car, rotationTime);
    return skill.keepsDrifting ? angle + DriftAngle(car) : angle;
  }

  // Returns the lane at which the player aims at a point of the road ahead. distance: m from the car to this point
  float ChooseLane(const Car& car, const Target& target, const RoadPoint& ahead, float distance) {
    float lane = target ? LaneOf(*target, car) : 0;
    if (skill.avoidsDangers) {
      const float detourCost = target ? .4f : .05f;  // a player who follows a target leaves its lane only for serious dangers
      lane = dangerAvoider.ChooseLane(car, lane, detourCost);
    }
    const bool looksForRamps = skill.avoidsDangers && GameEngine::currentRace->IsModeAirtime();
    if (looksForRamps) {
      constexpr float searchTime = 2.5f;  // s
      const float searchDistance = engine::Magnitude(car.Handling()->velocity()) * searchTime;
      // Ramps are found by their distance from the road's centre, but lanes are relative to the driving line.
      lane += NextRamp(car, searchDistance) - DrivingLineOffset(car, distance);
    }

    const bool followsDrivingLine = !target && !looksForRamps && lane == 0;
    if (followsDrivingLine) return 0;
    // The player aims beyond the lane, by a share of the distance to it, to reach it sooner.
    const float overshoot = target ? 1 : .4f;
    return lane + (lane - ExpectedLane(car, ahead)) * overshoot;
  }

  // Returns the lane in which the car will be in half a second if it keeps its velocity.
  static float ExpectedLane(const Car& car, const RoadPoint& ahead) {
    constexpr float extrapolation = .5f;  // s
    const engine::Vector3 position = engine::PositionOf(car) + car.Handling()->velocity() * extrapolation;
    return engine::Dot(position - ahead.NavigatorPositionOnPath, RightOf(car.GetPlanarTrackForward()));
  }

  // ---- speed

  void ControlSpeed(const Car& car, float angle, const Target& target) const {
    const bool mustSpareCar = skill.avoidsDangers && GameEngine::currentRace->damageLimit > 0;
    if (skill.avoidsScratches) KeepSafeSpeed(*car.Handling());
    else if (mustSpareCar) BrakeBeforeBend(*car.Handling(), angle);
    else if (skill.boosts && !car.Handling()->IsBoosting() && car.Handling()->BoostMeter() > MinBoost(car, target))
      PlayerControls::Press(engine::Key::Up);
  }

  // Returns the share of the boost meter from which the player boosts. The player saves boost to ram a target, and for the
  // finish.
  float MinBoost(const Car& car, const Target& target) const {
    constexpr float rammingDistance = 22;  // m
    constexpr float minBoostToRace = .6f;
    if (target) {
      const bool isNear = engine::Distance(engine::PositionOf(*target), engine::PositionOf(car)) < rammingDistance;
      return isNear ? .1f : .7f;
    }
    constexpr float savingFrom = .8f, finaleFrom = .9f;  // shares of the road
    const float progress = car.TrackProgressP();         // above 1 on endless roads
    if (!skill.ramsTargets || progress < savingFrom || progress > 1) return minBoostToRace;
    return progress < finaleFrom ? engine::Infinity : .2f;
  }

  // Brakes if no lane is free, and boosts back to a good speed on an open road, since time is limited, too.
  void KeepSafeSpeed(const KovraEngine::DriftHandling& car) const {
    constexpr float minSpeed = 30, goodSpeed = 60;  // m/s
    constexpr float minBoost = .3f;                 // share of the boost meter
    const float speed = car.VelocityMagnitude();
    const bool shouldBrake = freeLaneFinder.IsBlocked() && speed > minSpeed;
    const bool shouldBoost = !freeLaneFinder.IsBlocked() && freeLaneFinder.IsOpen() && speed < goodSpeed;
    if (shouldBrake && !car.IsBraking()) PlayerControls::Press(engine::Key::Down);
    if (shouldBoost && !car.IsBoosting() && car.BoostMeter() > minBoost) PlayerControls::Press(engine::Key::Up);
  }

  static void BrakeBeforeBend(const KovraEngine::DriftHandling& car, float angle) {
    constexpr float maxSpeed = 60;   // m/s
    constexpr float maxAngle = .2f;  // radians; largest angle that needs no braking
    const bool isTooFast = car.VelocityMagnitude() > maxSpeed && std::abs(angle) > maxAngle;
    if (isTooFast && !car.IsBraking()) PlayerControls::Press(engine::Key::Down);
  }

  const SteeringMethod method;
  const float frameTime;  // s
  const Skill skill;
  PlayerControls controls;

  // ---- reaction
  const size_t reactionFrames;
  std::deque<float> perceived;  // lanes or angles to which the player hasn't reacted yet
  float steeringError = 0;
  float errorTime = 0;  // s until the player notices the steering error

  // ---- lanes
  DangerAvoider dangerAvoider;
  FreeLaneFinder freeLaneFinder;
  float freeLane = 0;
  float timeUntilSearch = 0;  // s until the next search for a free lane
};
