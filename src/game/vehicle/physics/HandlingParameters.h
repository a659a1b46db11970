#pragma once
#include "game/data/cars/DCar.h"

namespace KovraEngine {

// What a car can do: the part of DriftHandling that follows from upgrades, the level and rubber-banding. DriftHandling sets the
// values in DriftHandlingParameters.cpp. Stats range from 0 to 1.
class HandlingParameters {
 public:
  // Ranges to which the stats are mapped
  static constexpr float PARAM_minTopSpeed = 44;      // m/s
  static constexpr float PARAM_maxTopSpeed = 102;     // m/s
  static constexpr float PARAM_minAcceleration = 27;  // m/s²
  static constexpr float PARAM_maxAcceleration = 48;  // m/s²
  static constexpr float PARAM_minSteerSpeed = 1.8f;  // rad/s at full lock
  static constexpr float PARAM_maxSteerSpeed = 3;     // rad/s at full lock
  // Factors without a unit
  static constexpr float PARAM_minTireDriftGrip = .005f;
  static constexpr float PARAM_maxTireDriftGrip = .011f;
  static constexpr float PARAM_minTirePassiveGrip = .09f;
  static constexpr float PARAM_maxTirePassiveGrip = .12f;

  static constexpr float PARAM_minBoostForce = 14;        // m/s²
  static constexpr float PARAM_maxBoostForce = 35;        // m/s²
  static constexpr float PARAM_minBoostDuration = 2.75f;  // shortest time in s that a full boost meter lasts
  static constexpr float PARAM_maxBoostDuration = 5;      // longest time in s that a full boost meter lasts
  static constexpr float PARAM_minDamageReduction = 0;    // see DamageReduction
  static constexpr float PARAM_maxDamageReduction = 2.5f;
  static constexpr float PARAM_minHittingPower = 10;  // see HittingPower
  static constexpr float PARAM_maxHittingPower = 100;

  float TopSpeed() const;                                     // m/s
  float AccelerationPower() const;                            // m/s² at full thrust
  float TopSpeedBase() const { return _topSpeed_base; }       // m/s, without rubber-banding
  float TopSpeed_statP() const { return _topSpeed_statP; }    // 0 to 1
  float Handling_statP() const { return _handling_statP; }    // 0 to 1
  float ArmorVal() const { return _armorVal; }                // 0 to 1
  float DamageReduction() const { return _damageReduction; }  // damage by walls, traffic and explosions is divided by 1 + this
  void SetFullArmour() { _damageReduction = 1000; }           // so that only the player can damage the car
  float HittingPower() const { return _hittingPower; }        // increases the damage to rammed cars
  eCarType CarType() const { return _carType; }
  bool IsLight() const { return _carType == eCarType::Sport || _carType == eCarType::Hyper; }
  bool IsHeavy() const { return _carType == eCarType::Classic || _carType == eCarType::Muscle; }

  // ---- not called by the game yet
  float TopSpeedMPH() const;

 protected:
  eCarType _carType = eCarType::Street;
  float _topSpeed_statP = 0;
  float _handling_statP = 0;
  float _accel_statP = 0;
  float _boost_statP = 0;

  float _acceleration_base = 0;              // m/s²
  float _acceleration_augment = 0;           // what rubber-banding adds, as a share of the base value
  float _topSpeed_base = PARAM_minTopSpeed;  // m/s
  float _topSpeed_augment = 0;               // what rubber-banding adds to the top speed, as a share of it

  // In the units of the ranges above
  float _tireGripDrift = 0;
  float _tireGripPassive = 0;
  float _steerSpeed = 0;
  float _boostForce = 0;
  float _armorVal = 0;
  float _damageReduction = 0;
  float _hittingPower = 0;

  // The top gear lets a car exceed its top speed
  float _topGearThreshold = 0;  // gear speed at which it starts
  float _topGearPower = 0;      // m/s above the top speed
  float _topGearPeakTime = 10;  // s until it has its full effect
};

}  // namespace KovraEngine
