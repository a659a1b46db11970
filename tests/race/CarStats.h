#pragma once
#include "game/data/cars/CarUpgradeData.h"

// The abilities of a car, from 0 to 1.
struct Stats {
  float speed;
  float accel;
  float handling;
  float boost;
  float damage = .5f;  // that the car does to others
  float armour = 0;

  engine::Shared<KovraEngine::CarUpgradeData> ToUpgrades() const {
    auto data = engine::MakeShared<KovraEngine::CarUpgradeData>();
    data->TopSpeed = speed;
    data->Acceleration = accel;
    data->Handling = data->MaxTurnAngle = handling;
    data->BoostSpeed = data->BoostDuration = boost;
    data->Damage = damage;
    data->Armor = armour;
    return data;
  }
};

// Chosen to cover the range from a beginner's car to a fully upgraded one.
constexpr Stats weak{.speed = .24f, .accel = .28f, .handling = .1f, .boost = .05f};
constexpr Stats middling{.speed = .58f, .accel = .58f, .handling = .5f, .boost = .4f};
constexpr Stats strong{.speed = 1, .accel = 1, .handling = .95f, .boost = .65f};
