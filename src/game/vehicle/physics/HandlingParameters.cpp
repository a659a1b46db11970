#include "game/vehicle/physics/HandlingParameters.h"
#include "core/DzMath.h"
#include "game/race/session/GameEngine.h"

using engine::Clamp, engine::LerpUnclamped;

namespace KovraEngine {

// ---- from stats to parameters. Bonuses can raise stats above 1, and parameters above their range.

void HandlingParameters::SetTopSpeedStat(float stat) {
  const engine::Curve& curve = GameEngine::Instance()->performanceCurve_TopSpeed;
  _topSpeed_statP = stat;
  _topSpeed_base = LerpUnclamped(PARAM_minTopSpeed, PARAM_maxTopSpeed, curve.Evaluate(stat));
}

void HandlingParameters::SetAccelerationStat(float stat) {
  const engine::Curve& curve = GameEngine::Instance()->performanceCurve_Accel;
  _accel_statP = stat;
  _acceleration_base = LerpUnclamped(PARAM_minAcceleration, PARAM_maxAcceleration, curve.Evaluate(stat));
}

void HandlingParameters::SetHandlingStat(float stat, const engine::Curve& gripCurve) {
  const engine::Curve& steeringCurve = GameEngine::Instance()->performanceCurve_Handling;
  _handling_statP = stat;
  _steerSpeed = LerpUnclamped(PARAM_minSteerSpeed, PARAM_maxSteerSpeed, steeringCurve.Evaluate(stat));
  _tireGripDrift = LerpUnclamped(PARAM_minTireDriftGrip, PARAM_maxTireDriftGrip, gripCurve.Evaluate(stat));
  _tireGripPassive = LerpUnclamped(PARAM_minTirePassiveGrip, PARAM_maxTirePassiveGrip, gripCurve.Evaluate(stat));
}

void HandlingParameters::SetHittingPower(float stat) {
  _hittingPower = LerpUnclamped(PARAM_minHittingPower, PARAM_maxHittingPower, stat);
}

// ---- top gear

struct TopGear {
  float threshold = .7f;  // gear speed at which it starts
  float peakTime = 10;    // s until the top gear has its full effect

  // Additional m/s above the top speed: for every car of the type, and for each full stat
  float base = 0;
  float byHandling = 0;
  float byAcceleration = 0;
  float byTopSpeed = 0;
};
static TopGear TopGearOf(eCarType type) {
  switch (type) {
    case eCarType::Sport: return {.threshold = .6f, .base = 1, .byHandling = 2.5f};
    case eCarType::Muscle: return {.threshold = .5f, .peakTime = 8, .base = 3, .byAcceleration = 3};
    case eCarType::Classic: return {.threshold = .45f, .peakTime = 7.5f, .base = 5, .byTopSpeed = 5};
    default: return {};
  }
}

void HandlingParameters::SetTopGear() {
  const TopGear gear = TopGearOf(_carType);
  _topGearThreshold = gear.threshold;
  _topGearPeakTime = gear.peakTime;

  constexpr float basePower = 16, powerByStats = 7.5f;  // m/s above the top speed, for cars of all types
  const float powerOfEachCar = basePower + powerByStats * (_accel_statP + _topSpeed_statP) / 2;
  const float powerOfType =
      gear.byHandling * _handling_statP + gear.byAcceleration * _accel_statP + gear.byTopSpeed * _topSpeed_statP + gear.base;
  _topGearPower = powerOfEachCar + powerOfType;
}

// ---- current values

// Limits of all rubber-banding, relative to the worst and the best car.
static constexpr float slowestPace = .6f;
static constexpr float fastestPace = 2;

float HandlingParameters::TopSpeed() const {
  return Clamp(_topSpeed_base * (1 + _topSpeed_augment), PARAM_minTopSpeed * slowestPace, PARAM_maxTopSpeed * fastestPace);
}

float HandlingParameters::AccelerationPower() const {
  return Clamp(
      _acceleration_base * (1 + _acceleration_augment), PARAM_minAcceleration * slowestPace, PARAM_maxAcceleration * fastestPace);
}

float HandlingParameters::TopSpeedMPH() const {
  constexpr float kmPerHour = 2.1f;  // for 1 m/s; the true factor is 3.6, so the speedometer shows more
  return TopSpeed() * kmPerHour * DzMath::KMToMiles;
}

}  // namespace KovraEngine
