#pragma once
#include "engine/core/Curve.h"
#include "game/data/cars/DCar.h"

namespace KovraEngine {

// What a car can do: the part of DriftHandling that follows from the car's type, its stats and rubber-banding. Stats range from 0
// to 1. DriftHandlingParameters.cpp decides which stats a car has.
class HandlingParameters {
 public:
  // Ranges to which the stats are mapped
  static constexpr float PARAM_minTopSpeed = 44;           // m/s
  static constexpr float PARAM_maxTopSpeed = 102;          // m/s
  static constexpr float PARAM_minAcceleration = 27;       // m/s²
  static constexpr float PARAM_maxAcceleration = 48;       // m/s²
  static constexpr float PARAM_minSteerSpeed = 1.8f;       // rad/s at full lock
  static constexpr float PARAM_maxSteerSpeed = 3;          // rad/s at full lock
  static constexpr float PARAM_minTireDriftGrip = .005f;   // factor without a unit, see DriftHandlingGrip.cpp
  static constexpr float PARAM_maxTireDriftGrip = .011f;   // factor without a unit
  static constexpr float PARAM_minTirePassiveGrip = .09f;  // factor without a unit
  static constexpr float PARAM_maxTirePassiveGrip = .12f;  // factor without a unit
  static constexpr float PARAM_minBoostForce = 14;         // m/s²
  static constexpr float PARAM_maxBoostForce = 35;         // m/s²
  static constexpr float PARAM_minBoostDuration = 2.75f;   // s that a full boost meter lasts
  static constexpr float PARAM_maxBoostDuration = 5;       // s that a full boost meter lasts
  static constexpr float PARAM_minDamageReduction = 0;     // see DamageReduction
  static constexpr float PARAM_maxDamageReduction = 2.5f;  // see DamageReduction
  static constexpr float PARAM_minHittingPower = 10;       // see HittingPower
  static constexpr float PARAM_maxHittingPower = 100;      // see HittingPower

  eCarType CarType() const { return _carType; }
  bool IsLight() const { return _carType == eCarType::Sport || _carType == eCarType::Hyper; }
  bool IsHeavy() const { return _carType == eCarType::Classic || _carType == eCarType::Muscle; }

  float TopSpeed() const;                                // m/s
  float TopSpeedBase() const { return _topSpeed_base; }  // m/s, without rubber-banding
  float AccelerationPower() const;                       // m/s² at full thrust
  float Handling_statP() const { return _handling_statP; }

  float ArmorVal() const { return _armorVal; }                // 0 to 1
  float DamageReduction() const { return _damageReduction; }  // damage by walls, traffic and explosions is divided by 1 + this
  void SetFullArmour() { _damageReduction = 1000; }           // so that only the player can damage the car
  float HittingPower() const { return _hittingPower; }        // increases the damage to rammed cars

  // ---- not called by the game yet
  float TopSpeed_statP() const { return _topSpeed_statP; }
  float TopSpeedMPH() const;

 protected:
  // These functions set a stat, and the parameters that depend on it.
  void SetTopSpeedStat(float stat);
  void SetAccelerationStat(float stat);
  void SetHandlingStat(float stat, const engine::Curve& gripCurve);  // gripCurve: stat -> share of the range of the tyres' grips
  void SetArmour(float stat) { _damageReduction = PARAM_maxDamageReduction * stat; }
  void SetHittingPower(float stat);
  void SetTopGear();  // call this function last: depends on the car's type and the other stats

  eCarType _carType = eCarType::Street;
  float _topSpeed_statP = 0;
  float _handling_statP = 0;
  float _accel_statP = 0;
  float _boost_statP = 0;

  float _topSpeed_base = PARAM_minTopSpeed;  // m/s
  float _acceleration_base = 0;              // m/s²
  // What rubber-banding adds, as shares of the two base values
  float _topSpeed_augment = 0;
  float _acceleration_augment = 0;

  // In the units of the ranges above
  float _tireGripDrift = 0;
  float _tireGripPassive = 0;
  float _steerSpeed = 0;
  float _boostForce = 0;
  float _armorVal = 0;
  float _damageReduction = 0;
  float _hittingPower = 0;

  // The top gear lets a car exceed its top speed.
  float _topGearThreshold = 0;  // gear speed at which it starts
  float _topGearPower = 0;      // m/s above the top speed
  float _topGearPeakTime = 10;  // s until it has its full effect
};

}  // namespace KovraEngine
