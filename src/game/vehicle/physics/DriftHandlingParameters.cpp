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
static float MapStat(float min, float max, float stat) { return min + (max - min) * stat; }
static float MapStat(float min, float max, const engine::Curve& curve, float stat) {
  return MapStat(min, max, curve.Evaluate(stat));
}

// The top gear lets a car exceed its top speed by a fixed amount, plus amounts that depend on the car's type and stats (0 to 1).
static constexpr float baseTopGearPower = 16;
static constexpr float topGearPowerByStats = 7.5f;

struct TopGear {
  float threshold = .7f;  // gear speed at which it starts
  float peakTime = 10;    // s until it has its full effect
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

// Rivals get the player's stats, shifted towards the best or the worst ones by their parity (-1 to 1).
static float StatOfRival(float playerStat, float parity) {
  constexpr float bestStat = 1, worstStat = -.25f;
  const float targetStat = parity > 0 ? bestStat : worstStat;
  return playerStat + (targetStat - playerStat) * std::abs(parity);
}

void DriftHandling::SetUpgradeParams(const CarUpgradeData& data) {
  const GameEngine& race = *GameEngine::Instance();
  _carType = _car->vehicle->CarData->carType;
  _armorVal = data.Armor;
  float accel = data.Acceleration, speed = data.TopSpeed, handling = data.Handling;
  if (!IsPlayer()) {
    constexpr float minHandling = .25f;
    const CarUpgradeData& player = *GameEngine::PlayerCar()->carUpgradeData;
    const float parity = Clamp(_car->AIParityValue, -1, 1);
    accel = StatOfRival(player.Acceleration, parity);
    speed = StatOfRival(player.TopSpeed, parity);
    if (handling < minHandling) handling += (minHandling - handling) * .5f;
  }
  _topSpeed_statP = std::max(speed, 0.f);
  _handling_statP = std::max(handling, 0.f);
  _accel_statP = std::max(accel, 0.f);
  _boost_statP = std::max(data.BoostSpeed, 0.f);

  _acceleration_base = MapStat(PARAM_minAcceleration, PARAM_maxAcceleration, race.performanceCurve_Accel, _accel_statP);
  _topSpeed_base = MapStat(PARAM_minTopSpeed, PARAM_maxTopSpeed, race.performanceCurve_TopSpeed, _topSpeed_statP);
  _tireGripDrift = MapStat(PARAM_minTireDriftGrip, PARAM_maxTireDriftGrip, race.performanceCurve_TireGrip, _handling_statP);
  _tireGripPassive = MapStat(PARAM_minTirePassiveGrip, PARAM_maxTirePassiveGrip, race.performanceCurve_TireGrip, _handling_statP);
  _steerSpeed = MapStat(PARAM_minSteerSpeed, PARAM_maxSteerSpeed, race.performanceCurve_Handling, _handling_statP);
  _boostForce = MapStat(PARAM_minBoostForce, PARAM_maxBoostForce, race.performanceCurve_Boost, _boost_statP);
  _boost.refillRate = MapStat(KovraEngine::BoostMeter::minRefillRate, KovraEngine::BoostMeter::maxRefillRate,
      race.performanceCurve_BoostRefillRate, _boost_statP);
  _damageReduction = PARAM_maxDamageReduction * std::max(data.Armor, 0.f);
  _boost.fullDuration = MapStat(PARAM_minBoostDuration, PARAM_maxBoostDuration, std::max(data.BoostDuration, 0.f));
  _hittingPower = MapStat(PARAM_minHittingPower, PARAM_maxHittingPower, data.Damage);

  const TopGear gear = TopGearOf(_carType);
  _topGearThreshold = gear.threshold;
  _topGearPeakTime = gear.peakTime;
  _topGearPower = baseTopGearPower + topGearPowerByStats * (_accel_statP + _topSpeed_statP) / 2;
  _topGearPower +=
      gear.byHandling * _handling_statP + gear.byAcceleration * _accel_statP + gear.byTopSpeed * _topSpeed_statP + gear.base;
}

void DriftHandling::SetLevelOverrideParams() {
  const GameEngine& race = *GameEngine::Instance();
  if (!race.Level()) return;
  const LevelController& level = *race.Level();
  if (level.OverrideCarAccel) {
    _accel_statP = level.CPAccelP;
    _acceleration_base = MapStat(PARAM_minAcceleration, PARAM_maxAcceleration, race.performanceCurve_Accel, _accel_statP);
  }
  if (level.OverrideCarSpeed) {
    _topSpeed_statP = level.CPSpeedP;
    _topSpeed_base = MapStat(PARAM_minTopSpeed, PARAM_maxTopSpeed, race.performanceCurve_TopSpeed, _topSpeed_statP);
  }
  if (level.OverrideCarHandling) {  // the handling curve also applies to the grips
    _handling_statP = level.CPHandlingP;
    _tireGripDrift = MapStat(PARAM_minTireDriftGrip, PARAM_maxTireDriftGrip, race.performanceCurve_Handling, _handling_statP);
    _tireGripPassive = MapStat(PARAM_minTirePassiveGrip, PARAM_maxTirePassiveGrip, race.performanceCurve_Handling, _handling_statP);
    _steerSpeed = MapStat(PARAM_minSteerSpeed, PARAM_maxSteerSpeed, race.performanceCurve_Handling, _handling_statP);
  }
  if (level.OverrideCarArmour) _damageReduction = PARAM_maxDamageReduction * level.CPArmourP;
  if (level.OverrideHittingPower) _hittingPower = MapStat(PARAM_minHittingPower, PARAM_maxHittingPower, level.CPHittingPowerP);
  if (level.OverrideCarBoost) {
    _boost.fullDuration = MapStat(PARAM_minBoostDuration, PARAM_maxBoostDuration, level.CPBoostDurationP);
    _boost.refillRate = MapStat(KovraEngine::BoostMeter::minRefillRate, KovraEngine::BoostMeter::maxRefillRate,
        (level.CPBoostSpeedP + level.CPBoostDurationP) / 2);
    _boostForce = MapStat(PARAM_minBoostForce, PARAM_maxBoostForce, level.CPBoostSpeedP);
  }
}

void DriftHandling::SetTankerProperties() {
  isBigVehicle = true;
  tuning = HandlingOfLorry();  // has more grip than other rivals and accelerates more slowly
  _car->rewindSecondsMultiplier = .5f;
  _steerSpeed *= .5f;
  _tireGripDrift *= .9f;
}

void DriftHandling::ApplySpeedModifiers(float val, const SpeedModifierOptions& options) {
  constexpr float minModifier = -1.25f, maxStatModifier = .9f;
  constexpr float brake = .05f;  // share of the speed that is lost in a frame of 1/60 s; at least twice as much above the top speed
  constexpr float gain = .5f, speedLoss = .6f, accelerationLoss = .75f;
  constexpr float minBoostModifier = .75f;
  const float modifier = Clamp(val, minModifier, options.highClamp),
              statModifier = Clamp(modifier, -maxStatModifier, maxStatModifier);
  if (modifier < 0) {
    const engine::Vector3 opposingForce = velocity() * (-carRB->Mass() * -modifier * Timers::GameDP());
    carRB->AddForce(opposingForce * brake);
    if (_rbVelMag > TopSpeed()) carRB->AddForce(opposingForce * (brake * -modifier + brake));
  }
  _topSpeed_augment = (modifier > 0 ? gain : speedLoss) * statModifier;
  _acceleration_augment = (modifier > 0 ? gain : accelerationLoss) * statModifier;
  _aiSpeedBoost = Clamp(modifier - minBoostModifier, 0, options.highClamp) + options.extraSpeedBoost;
}

// Limits of all speed and acceleration modifiers, relative to the worst and the best car.
static constexpr float slowest = .6f;
static constexpr float fastest = 2;

float DriftHandling::TopSpeed() const {
  return Clamp(_topSpeed_base * (1 + _topSpeed_augment), PARAM_minTopSpeed * slowest, PARAM_maxTopSpeed * fastest);
}
float DriftHandling::AccelerationPower() const {
  return Clamp(_acceleration_base * (1 + _acceleration_augment), PARAM_minAcceleration * slowest, PARAM_maxAcceleration * fastest);
}
float DriftHandling::TopSpeedMPH() const { return TopSpeed() * 2.1f * DzMath::KMToMiles; }

}  // namespace KovraEngine
