// Decides which stats a car has in a race, and changes its pace for rubber-banding.
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::LerpUnclamped;

namespace KovraEngine {

// A rival has the player's stat. A parity above 0 moves it towards the best one, one below 0 towards the worst.
static float StatOfRival(float playerStat, float parity) {
  constexpr float bestStat = 1, worstStat = -.25f;
  const float targetStat = parity > 0 ? bestStat : worstStat;
  return playerStat + (targetStat - playerStat) * std::abs(parity);
}

void DriftHandling::SetUpgradeParams(const CarUpgradeData& data) {
  _carType = _car->vehicle->CarData->carType;
  float topSpeed = data.TopSpeed, acceleration = data.Acceleration, handling = data.Handling;
  if (!IsPlayer()) {
    const CarUpgradeData& player = *GameEngine::PlayerCar()->carUpgradeData;
    const float parity = Clamp(_car->AIParityValue, -1, 1);
    topSpeed = StatOfRival(player.TopSpeed, parity);
    acceleration = StatOfRival(player.Acceleration, parity);
    constexpr float goodHandling = .25f;
    if (handling < goodHandling) handling += (goodHandling - handling) * .5f;  // halfway, so that cars still differ
  }

  const GameEngine& race = *GameEngine::Instance();
  SetTopSpeedStat(std::max(topSpeed, 0.f));
  SetAccelerationStat(std::max(acceleration, 0.f));
  SetHandlingStat(std::max(handling, 0.f), race.performanceCurve_TireGrip);
  SetTopGear();

  _boost_statP = std::max(data.BoostSpeed, 0.f);
  SetBoost({.force = race.performanceCurve_Boost.Evaluate(_boost_statP),
      .duration = std::max(data.BoostDuration, 0.f),
      .refillRate = race.performanceCurve_BoostRefillRate.Evaluate(_boost_statP)});

  _armorVal = data.Armor;
  SetArmour(std::max(data.Armor, 0.f));
  SetHittingPower(data.Damage);
}

// Some levels, such as tutorials, replace some stats of every car ("CP…"). For simplicity, the boost is mapped without a curve, and
// the handling curve also applies to the grips.
void DriftHandling::SetLevelOverrideParams() {
  const GameEngine& race = *GameEngine::Instance();
  if (!race.Level()) return;
  const LevelController& level = *race.Level();
  if (level.OverrideCarAccel) SetAccelerationStat(level.CPAccelP);
  if (level.OverrideCarSpeed) SetTopSpeedStat(level.CPSpeedP);
  if (level.OverrideCarHandling) SetHandlingStat(level.CPHandlingP, race.performanceCurve_Handling);
  if (level.OverrideCarArmour) SetArmour(level.CPArmourP);
  if (level.OverrideHittingPower) SetHittingPower(level.CPHittingPowerP);
  if (level.OverrideCarBoost) {
    // Levels have no stat for the refill rate, so it depends on the two other boost stats.
    const float refillRate = (level.CPBoostSpeedP + level.CPBoostDurationP) / 2;
    SetBoost({.force = level.CPBoostSpeedP, .duration = level.CPBoostDurationP, .refillRate = refillRate});
  }
}

void DriftHandling::SetBoost(const BoostShares& shares) {
  _boostForce = LerpUnclamped(PARAM_minBoostForce, PARAM_maxBoostForce, shares.force);
  _boost.fullDuration = LerpUnclamped(PARAM_minBoostDuration, PARAM_maxBoostDuration, shares.duration);
  _boost.refillRate = LerpUnclamped(BoostMeter::minRefillRate, BoostMeter::maxRefillRate, shares.refillRate);
}

void DriftHandling::SetTankerProperties() {
  isBigVehicle = true;
  tuning = HandlingOfLorry();
  _car->rewindSecondsMultiplier = .5f;
  _steerSpeed *= .5f;
  _tireGripDrift *= .9f;
}

// ---- rubber-banding

void DriftHandling::ApplySpeedModifiers(float pace, const SpeedModifierOptions& options) {
  constexpr float minPace = -1.25f;
  pace = Clamp(pace, minPace, options.highClamp);
  if (pace < 0) SlowDown(-pace);

  // Changes at a pace of 1 or -1, as shares of the base values
  constexpr float gain = .5f, speedLoss = .6f, accelerationLoss = .75f;
  constexpr float maxStatPace = .9f;  // limits these changes
  const float statPace = Clamp(pace, -maxStatPace, maxStatPace);
  _topSpeed_augment = (pace > 0 ? gain : speedLoss) * statPace;
  _acceleration_augment = (pace > 0 ? gain : accelerationLoss) * statPace;

  constexpr float minBoostPace = .75f;  // above this pace, the car also gets an additional push
  _aiSpeedBoost = Clamp(pace - minBoostPace, 0, options.highClamp) + options.extraSpeedBoost;
}

// Slows the car down by up to 7 % per second, and by two to three times as much above the top speed. strength: 0 to 1.25.
void DriftHandling::SlowDown(float strength) {
  constexpr float drag = .05f;  // the force of each frame acts during one step of 1/50 s, so it takes 0.1 % of the speed
  const engine::Vector3 fullForce = velocity() * (-carRB->Mass() * strength * Timers::GameDP());
  carRB->AddForce(fullForce * drag);
  if (_rbVelMag > TopSpeed()) carRB->AddForce(fullForce * (drag * strength + drag));
}

}  // namespace KovraEngine
