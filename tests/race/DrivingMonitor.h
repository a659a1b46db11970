#pragma once
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>
#include "game/race/session/CarManager.h"
#include "tests/race/TrackPlace.h"

// Records falls and standstills of one car during a race.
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

  // deltaTime: s since the last call
  void Update(float deltaTime) {
    const bool isDriving = car && car->object->IsActive() && !car->IsDead() && !car->HasCompletedLap();
    if (!isDriving) {
      standstill = 0;
      return;
    }
    MeasureStandstill(deltaTime);
  }

  // maxStandstill: s
  void ExpectSteadyDriving(float maxStandstill) const {
    EXPECT_LE(falls, 1) << name << " falls repeatedly";  // a hit can throw a car off the road
    EXPECT_LT(longestStandstill, maxStandstill) << name << " on " << standstillPlace;
    EXPECT_FALSE(wasStuck) << name << " on " << standstillPlace;
  }

 private:
  void MeasureStandstill(float deltaTime) {
    constexpr float respawnTime = 3;       // a car that is stuck for this many s is put back
    constexpr float standstillRadius = 5;  // m
    constexpr float minFallDepth = 8;      // m; a car falls further before it is put back
    const engine::Vector3 position = engine::PositionOf(*car);
    const bool wasPutBack = engine::Distance(lastPosition, position) > maxMovementPerFrame;  // see TrackPlace.h
    if (wasPutBack && position.y - lastPosition.y > minFallDepth) ++falls;
    lastPosition = position;
    if (wasPutBack && standstill >= respawnTime) wasStuck = true;
    if (engine::Distance(position, standstillStart) > standstillRadius) {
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
  int falls = 0;
  bool wasStuck = false;        // the car stood still and was put back
  float standstill = 0;         // s
  float longestStandstill = 0;  // s
  std::string standstillPlace;  // where the car stood still for the longest time
  engine::Vector3 standstillStart{0};
  engine::Vector3 lastPosition{0};  // in the last frame in which it drove
};
