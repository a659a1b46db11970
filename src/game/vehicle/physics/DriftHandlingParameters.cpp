#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Ref;

namespace KovraEngine {

// Maps a stat to a range, either linearly or by a curve.
static float Range(float least, float most, float stat) { return least + (most - least) * stat; }
static float Range(float least, float most, const engine::Curve& curve, float stat) {
  return Range(least, most, curve.Evaluate(stat));
}

// The top gear lets a car exceed its top speed by a fixed amount, plus amounts that depend on the car's type and stats (0 to 1).
static constexpr float baseTopGearPower = 16, topGearPowerByStats = 7.5f;
struct TopGear {
  float threshold = .7f, peakTime = 10;  // gear level at which it starts; s until it has its full effect
  float more = 0, byHandling = 0, byAcceleration = 0, byTopSpeed = 0;
};
static TopGear TopGearOf(eCarType type) {
  switch (type) {
    case eCarType::Sport: return {.threshold = .6f, .more = 1, .byHandling = 2.5f};
    case eCarType::Muscle: return {.threshold = .5f, .peakTime = 8, .more = 3, .byAcceleration = 3};
    case eCarType::Classic: return {.threshold = .45f, .peakTime = 7.5f, .more = 5, .byTopSpeed = 5};
    default: return {};
  }
}

void DriftHandling::SetUpgradeParams(const CarUpgradeData& data) {
  const GameEngine& race = *GameEngine::Instance();
  _carType = _car->vehicle->CarData->carType;
  _armorVal = data.Armor;
  float accel = data.Acceleration, speed = data.TopSpeed, handling = data.Handling;
  if (!IsPlayer()) {  // Rivals get the player's acceleration and top speed, shifted towards the best or worst ones by their parity.
    const CarUpgradeData& player = *GameEngine::PlayerCar()->carUpgradeData;
    const float parity = Clamp(_car->AIParityValue, -1, 1), goal = parity > 0 ? 1 : -.25f;
    accel = player.Acceleration + (goal - player.Acceleration) * std::abs(parity);
    speed = player.TopSpeed + (goal - player.TopSpeed) * std::abs(parity);
    if (handling < .25f) handling += (.25f - handling) * .5f;
  }
  _topSpeed_statP = std::max(speed, 0.f);
  _handling_statP = std::max(handling, 0.f);
  _accel_statP = std::max(accel, 0.f);
  _boost_statP = std::max(data.BoostSpeed, 0.f);

  _acceleration_base = Range(PARAM_minAcceleration, PARAM_maxAcceleration, race.performanceCurve_Accel, _accel_statP);
  _topSpeed_base = Range(PARAM_minTopSpeed, PARAM_maxTopSpeed, race.performanceCurve_TopSpeed, _topSpeed_statP);
  _tireGripDrift = Range(PARAM_minTireDriftGrip, PARAM_maxTireDriftGrip, race.performanceCurve_TireGrip, _handling_statP);
  _tireGripPassive = Range(PARAM_minTirePassiveGrip, PARAM_maxTirePassiveGrip, race.performanceCurve_TireGrip, _handling_statP);
  _steerSpeed = Range(PARAM_minSteerSpeed, PARAM_maxSteerSpeed, race.performanceCurve_Handling, _handling_statP);
  _boostForce = Range(PARAM_minBoostForce, PARAM_maxBoostForce, race.performanceCurve_Boost, _boost_statP);
  _boost.refillRate = Range(KovraEngine::BoostMeter::lowestRefillRate, KovraEngine::BoostMeter::highestRefillRate,
      race.performanceCurve_BoostRefillRate, _boost_statP);
  _damageReduction = PARAM_maxDamageReduction * std::max(data.Armor, 0.f);
  _boost.fullDuration = Range(PARAM_minBoostDuration, PARAM_maxBoostDuration, std::max(data.BoostDuration, 0.f));
  _hittingPower = Range(PARAM_minHittingPower, PARAM_maxHittingPower, data.Damage);

  const TopGear gear = TopGearOf(_carType);
  _topGearThreshold = gear.threshold;
  _topGearPeakTime = gear.peakTime;
  _topGearPower = baseTopGearPower + topGearPowerByStats * (_accel_statP + _topSpeed_statP) / 2;
  _topGearPower +=
      gear.byHandling * _handling_statP + gear.byAcceleration * _accel_statP + gear.byTopSpeed * _topSpeed_statP + gear.more;
}

void DriftHandling::SetLevelOverrideParams() {
  const GameEngine& race = *GameEngine::Instance();
  if (!race.Level()) return;
  const LevelController& level = *race.Level();
  if (level.OverrideCarAccel) {
    _accel_statP = level.CPAccelP;
    _acceleration_base = Range(PARAM_minAcceleration, PARAM_maxAcceleration, race.performanceCurve_Accel, _accel_statP);
  }
  if (level.OverrideCarSpeed) {
    _topSpeed_statP = level.CPSpeedP;
    _topSpeed_base = Range(PARAM_minTopSpeed, PARAM_maxTopSpeed, race.performanceCurve_TopSpeed, _topSpeed_statP);
  }
  if (level.OverrideCarHandling) {  // the handling curve also applies to the grips
    _handling_statP = level.CPHandlingP;
    _tireGripDrift = Range(PARAM_minTireDriftGrip, PARAM_maxTireDriftGrip, race.performanceCurve_Handling, _handling_statP);
    _tireGripPassive = Range(PARAM_minTirePassiveGrip, PARAM_maxTirePassiveGrip, race.performanceCurve_Handling, _handling_statP);
    _steerSpeed = Range(PARAM_minSteerSpeed, PARAM_maxSteerSpeed, race.performanceCurve_Handling, _handling_statP);
  }
  if (level.OverrideCarArmour) _damageReduction = PARAM_maxDamageReduction * level.CPArmourP;
  if (level.OverrideHittingPower) _hittingPower = Range(PARAM_minHittingPower, PARAM_maxHittingPower, level.CPHittingPowerP);
  if (level.OverrideCarBoost) {
    _boost.fullDuration = Range(PARAM_minBoostDuration, PARAM_maxBoostDuration, level.CPBoostDurationP);
    _boost.refillRate = Range(KovraEngine::BoostMeter::lowestRefillRate, KovraEngine::BoostMeter::highestRefillRate,
        (level.CPBoostSpeedP + level.CPBoostDurationP) / 2);
    _boostForce = Range(PARAM_minBoostForce, PARAM_maxBoostForce, level.CPBoostSpeedP);
  }
}

void DriftHandling::SetTankerProperties() {
  isBigVehicle = true;
  tuning = HandlingOfLorry();  // has more grip than other rivals and accelerates more slowly
  _car->rewindSecondsMultiplier = .5f;
  _steerSpeed *= .5f;
  _tireGripDrift *= .9f;
}

void DriftHandling::ApplySpeedModifiers(float val, float highClamp, float extraSpeedBoost) {
  constexpr float least = -1.25f, maxHeld = .9f;
  constexpr float brake = .05f;  // share of the speed that is lost in a frame of 1/60 s; at least twice as much above the top speed
  constexpr float gain = .5f, speedLoss = .6f, accelerationLoss = .75f;
  constexpr float boostFrom = .75f;
  const float v = Clamp(val, least, highClamp), held = Clamp(v, -maxHeld, maxHeld);
  if (v < 0) {
    const engine::Vector3 against = velocity() * (-carRB->Mass() * -v * Timers::GameDP());
    carRB->AddForce(against * brake);
    if (_rbVelMag > TopSpeed()) carRB->AddForce(against * (brake * -v + brake));
  }
  _topSpeed_augment = (v > 0 ? gain : speedLoss) * held;
  _acceleration_augment = (v > 0 ? gain : accelerationLoss) * held;
  _aiSpeedBoost = Clamp(v - boostFrom, 0, highClamp) + extraSpeedBoost;
}

// Limits of all speed and acceleration modifiers, relative to the worst and the best car.
static constexpr float slowest = .6f, fastest = 2;

float DriftHandling::TopSpeed() const {
  return Clamp(_topSpeed_base * (1 + _topSpeed_augment), PARAM_minTopSpeed * slowest, PARAM_maxTopSpeed * fastest);
}
float DriftHandling::AccelerationPower() const {
  return Clamp(_acceleration_base * (1 + _acceleration_augment), PARAM_minAcceleration * slowest, PARAM_maxAcceleration * fastest);
}
float DriftHandling::TopSpeedMPH() const { return TopSpeed() * 2.1f * DzMath::KMToMiles; }

}  // namespace KovraEngine
