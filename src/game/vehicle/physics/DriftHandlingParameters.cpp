// How fast, agile and strong a car is: results of its stats, and changes during the race.
#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Ref;

namespace KovraEngine {

// A parameter of the car, which a stat maps to a value between these limits.
struct ParameterRange {
  float min;
  float max;
  float At(float stat) const { return min + (max - min) * stat; }
  float At(const engine::Curve& curve, float stat) const { return At(curve.Evaluate(stat)); }
};
static constexpr ParameterRange topSpeedRange{HandlingParameters::PARAM_minTopSpeed, HandlingParameters::PARAM_maxTopSpeed};
static constexpr ParameterRange accelerationRange{
    HandlingParameters::PARAM_minAcceleration, HandlingParameters::PARAM_maxAcceleration};
static constexpr ParameterRange driftGripRange{
    HandlingParameters::PARAM_minTireDriftGrip, HandlingParameters::PARAM_maxTireDriftGrip};
static constexpr ParameterRange passiveGripRange{
    HandlingParameters::PARAM_minTirePassiveGrip, HandlingParameters::PARAM_maxTirePassiveGrip};
static constexpr ParameterRange steerSpeedRange{HandlingParameters::PARAM_minSteerSpeed, HandlingParameters::PARAM_maxSteerSpeed};
static constexpr ParameterRange boostForceRange{HandlingParameters::PARAM_minBoostForce, HandlingParameters::PARAM_maxBoostForce};
static constexpr ParameterRange boostDurationRange{
    HandlingParameters::PARAM_minBoostDuration, HandlingParameters::PARAM_maxBoostDuration};
static constexpr ParameterRange boostRefillRange{BoostMeter::minRefillRate, BoostMeter::maxRefillRate};
static constexpr ParameterRange hittingPowerRange{
    HandlingParameters::PARAM_minHittingPower, HandlingParameters::PARAM_maxHittingPower};

// The top gear lets a car exceed its top speed by a fixed amount, plus amounts that depend on the car's type and stats (0 to 1).
static constexpr float baseTopGearPower = 16;
static constexpr float topGearPowerByStats = 7.5f;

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

// A rival has the player's stat. A parity above 0 moves it towards the best one, one below 0 towards the worst.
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
    constexpr float goodHandling = .25f;
    const CarUpgradeData& player = *GameEngine::PlayerCar()->carUpgradeData;
    const float parity = Clamp(_car->AIParityValue, -1, 1);
    accel = StatOfRival(player.Acceleration, parity);
    speed = StatOfRival(player.TopSpeed, parity);
    if (handling < goodHandling) handling += (goodHandling - handling) * .5f;  // halfway, so that cars still differ
  }
  _topSpeed_statP = std::max(speed, 0.f);
  _handling_statP = std::max(handling, 0.f);
  _accel_statP = std::max(accel, 0.f);
  _boost_statP = std::max(data.BoostSpeed, 0.f);

  _acceleration_base = accelerationRange.At(race.performanceCurve_Accel, _accel_statP);
  _topSpeed_base = topSpeedRange.At(race.performanceCurve_TopSpeed, _topSpeed_statP);
  _tireGripDrift = driftGripRange.At(race.performanceCurve_TireGrip, _handling_statP);
  _tireGripPassive = passiveGripRange.At(race.performanceCurve_TireGrip, _handling_statP);
  _steerSpeed = steerSpeedRange.At(race.performanceCurve_Handling, _handling_statP);
  _boostForce = boostForceRange.At(race.performanceCurve_Boost, _boost_statP);
  _boost.refillRate = boostRefillRange.At(race.performanceCurve_BoostRefillRate, _boost_statP);
  _boost.fullDuration = boostDurationRange.At(std::max(data.BoostDuration, 0.f));
  _damageReduction = PARAM_maxDamageReduction * std::max(data.Armor, 0.f);
  _hittingPower = hittingPowerRange.At(data.Damage);

  const TopGear gear = TopGearOf(_carType);
  _topGearThreshold = gear.threshold;
  _topGearPeakTime = gear.peakTime;
  const float powerOfEachCar = baseTopGearPower + topGearPowerByStats * (_accel_statP + _topSpeed_statP) / 2;
  const float powerOfType =
      gear.byHandling * _handling_statP + gear.byAcceleration * _accel_statP + gear.byTopSpeed * _topSpeed_statP + gear.base;
  _topGearPower = powerOfEachCar + powerOfType;
}

// Some levels, such as tutorials, replace some stats of every car ("CP…"). For simplicity, the boost is mapped without a curve, and
// the handling curve also applies to the grips.
void DriftHandling::SetLevelOverrideParams() {
  const GameEngine& race = *GameEngine::Instance();
  if (!race.Level()) return;
  const LevelController& level = *race.Level();
  if (level.OverrideCarAccel) {
    _accel_statP = level.CPAccelP;
    _acceleration_base = accelerationRange.At(race.performanceCurve_Accel, _accel_statP);
  }
  if (level.OverrideCarSpeed) {
    _topSpeed_statP = level.CPSpeedP;
    _topSpeed_base = topSpeedRange.At(race.performanceCurve_TopSpeed, _topSpeed_statP);
  }
  if (level.OverrideCarHandling) {
    _handling_statP = level.CPHandlingP;
    _tireGripDrift = driftGripRange.At(race.performanceCurve_Handling, _handling_statP);
    _tireGripPassive = passiveGripRange.At(race.performanceCurve_Handling, _handling_statP);
    _steerSpeed = steerSpeedRange.At(race.performanceCurve_Handling, _handling_statP);
  }
  if (level.OverrideCarArmour) _damageReduction = PARAM_maxDamageReduction * level.CPArmourP;
  if (level.OverrideHittingPower) _hittingPower = hittingPowerRange.At(level.CPHittingPowerP);
  if (level.OverrideCarBoost) {
    _boost.fullDuration = boostDurationRange.At(level.CPBoostDurationP);
    // Levels have no stat for the refill rate, so it depends on the two other boost stats.
    _boost.refillRate = boostRefillRange.At((level.CPBoostSpeedP + level.CPBoostDurationP) / 2);
    _boostForce = boostForceRange.At(level.CPBoostSpeedP);
  }
}

// For tankers and other lorries. Call it once, after the functions above, whose results it reduces.
void DriftHandling::SetTankerProperties() {
  isBigVehicle = true;
  tuning = HandlingOfLorry();
  _car->rewindSecondsMultiplier = .5f;
  _steerSpeed *= .5f;
  _tireGripDrift *= .9f;
}

// pace: -1.25 slows the car down most, 0 leaves it as it is, 1 speeds it up. From .75 on, the car is also pushed.
void DriftHandling::ApplySpeedModifiers(float pace, const SpeedModifierOptions& options) {
  constexpr float minPace = -1.25f, minBoostPace = .75f;
  constexpr float maxStatPace = .9f;  // limits the change of top speed and acceleration
  // Changes at a pace of 1 or -1, as shares of the base values
  constexpr float gain = .5f, speedLoss = .6f, accelerationLoss = .75f;
  pace = Clamp(pace, minPace, options.highClamp);
  if (pace < 0) SlowDown(-pace);
  const float statPace = Clamp(pace, -maxStatPace, maxStatPace);
  _topSpeed_augment = (pace > 0 ? gain : speedLoss) * statPace;
  _acceleration_augment = (pace > 0 ? gain : accelerationLoss) * statPace;
  _aiSpeedBoost = Clamp(pace - minBoostPace, 0, options.highClamp) + options.extraSpeedBoost;
}

// Slows the car down by up to 7 % per second, and by two to three times as much above the top speed. strength: 0 to 1.25.
void DriftHandling::SlowDown(float strength) {
  constexpr float drag = .05f;  // the force of each frame acts during one step of 1/50 s, so it takes 0.1 % of the speed
  const engine::Vector3 fullForce = velocity() * (-carRB->Mass() * strength * Timers::GameDP());
  carRB->AddForce(fullForce * drag);
  if (_rbVelMag > TopSpeed()) carRB->AddForce(fullForce * (drag * strength + drag));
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
  constexpr float kmPerHour = 3.6f;  // for 1 m/s
  return TopSpeed() * kmPerHour * DzMath::KMToMiles;
}

}  // namespace KovraEngine
