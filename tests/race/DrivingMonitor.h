#pragma once
#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "game/race/session/CarManager.h"
#include "tests/race/TrackPlace.h"

// Records during a race how often a car has fallen off the road, and how long it has stood still.
class DrivingMonitor {
 public:
  DrivingMonitor(std::string name, engine::Ref<KovraEngine::DriftCar> car) : name(std::move(name)), car(car) {}

  // Returns monitors for the player and all rivals.
  static std::vector<DrivingMonitor> ForAllCars() {
    std::vector<DrivingMonitor> monitors{{"the player", GameEngine::PlayerCar()}};
    for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
      monitors.push_back({"rival " + std::to_string(monitors.size()), rival});
    return monitors;
  }

  // Call this after each frame. deltaTime: s since the last call
  void Update(float deltaTime) {
    const bool isDriving = car && car->object->IsActive() && !car->IsDead() && !car->HasCompletedLap();
    if (!isDriving) {
      standstill = 0;
      return;
    }
    const engine::Vector3 position = engine::PositionOf(*car);
    const engine::Vector3 movement = position - lastPosition.value_or(position);
    lastPosition = position;
    const bool hasRespawned = engine::Magnitude(movement) > maxMovementPerFrame;  // see TrackPlace.h
    if (hasRespawned) RecordCauseOfRespawn(/*rise=*/movement.y, /*timeInPlace=*/standstill);
    MeasureStandstill(position, deltaTime);
  }

  // Fails if the car has fallen repeatedly, or has stood still for longer than this. maxStandstill: s
  void ExpectSteadyDriving(float maxStandstill) const {
    EXPECT_LE(falls, 1) << name << " falls repeatedly";  // one fall is allowed, since a hit can throw a car off the road
    EXPECT_LT(longestStandstill, maxStandstill) << name << " on " << standstillPlace;
    EXPECT_FALSE(wasStuck) << name << " on " << standstillPlace;
  }

 private:
  // rise: m by which the car is higher than before; timeInPlace: s for which the car had stood still
  void RecordCauseOfRespawn(float rise, float timeInPlace) {
    constexpr float minFallDepth = 8;  // m; a car falls further than this before it respawns
    constexpr float stuckTime = 3;     // s; a car that is stuck for this long respawns
    if (rise > minFallDepth) ++falls;
    if (timeInPlace >= stuckTime) wasStuck = true;
  }
  void MeasureStandstill(engine::Vector3 position, float deltaTime) {
    constexpr float radius = 5;  // m; a car that stays within this distance stands still
    if (engine::Distance(position, standstillStart) > radius) {
      standstillStart = position;
      standstill = 0;
    }
    standstill += deltaTime;
    if (standstill <= longestStandstill) return;
    longestStandstill = standstill;
    standstillPlace = PlaceOf(*car);
  }

  std::string name;
  engine::Ref<KovraEngine::DriftCar> car;
  std::optional<engine::Vector3> lastPosition;  // position in the last frame in which the car drove

  // ---- respawns
  int falls = 0;
  bool wasStuck = false;  // the car respawned because it had stood still

  // ---- standstills
  engine::Vector3 standstillStart{0};  // position
  float standstill = 0;                // s
  float longestStandstill = 0;         // s
  std::string standstillPlace;         // place of the longest standstill
};
