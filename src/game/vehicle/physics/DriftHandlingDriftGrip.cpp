// How strongly the tyres hold a drifting car: the grip and its weight, which DriftForce multiplies. Drift, steering, stats and
// speed ratio range from 0 to 1.
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref;

namespace KovraEngine {

// Returns the grip of a wheel while drifting. alignment: see WheelGrip.
float DriftHandling::DriftGrip(float alignment) const {
  // Practically a constant .06, since the gear speed is at most 1. Races are tuned for the small deviation.
  constexpr float lowGearBonus = .06f, gearRange = 55;
  const float gearBonus = (1 - Clamp01(_gearSpeedRaw / gearRange)) * lowGearBonus;
  const float airGrip = _airBourneFrictionState;
  float grip = airGrip * airGrip * LimitedTyreGrip() + gearBonus;

  // Fast cars slide more: from 60 m/s on, 13 % of the grip is lost at once, and 88 % at 90 m/s.
  constexpr float highSpeed = 60, highSpeedLoss = .88f;
  constexpr float lossStart = 55, lossRange = 35;  // m/s
  if (_rbVelMag > highSpeed) grip -= grip * highSpeedLoss * Clamp01((_rbVelMag - lossStart) / lossRange);

  grip *= GripFactorOfDrift(alignment);

  // Slow cars lose up to a quarter of the rest: most in a full drift, and heavy cars half as much as others.
  constexpr float lowSpeedLoss = .25f, lossFactorOfHeavyCar = .5f;
  constexpr float lossWhenStraight = .25f, lossPerDrift = .75f;
  const float slowness = 1 - _currentSpeedRatio;
  const float maxLoss = slowness * (IsHeavy() ? lossFactorOfHeavyCar : 1) * lowSpeedLoss;
  return grip - maxLoss * grip * (lossPerDrift * _driftP + lossWhenStraight);
}

// Returns the grip of the tyres while steering, moved towards the limits for this speed.
float DriftHandling::LimitedTyreGrip() const {
  float grip = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) grip /= 2;
  const GripRange limits = GripAtSpeed();
  return LowerGrip(RaiseGrip(grip, limits.min), limits.max);
}

// Returns the limits of the drift grip at the current speed: for a player at 50 m/s, from less than .01 up to .6.
DriftHandling::GripRange DriftHandling::GripAtSpeed() const {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  const bool hasHeavyTraits = IsHeavy() && !(level && level->IgnoreClassFrictionTraits);
  const engine::Curve* minGripCurve = &tuning.LowSpeedFrictionFloor;
  if (hasHeavyTraits) minGripCurve = &tuning.LowSpeedFrictionFloorHeavy;
  else if (IsLight()) minGripCurve = &tuning.LowSpeedFrictionFloorLight;

  constexpr float curveEnd = 80;               // m/s
  constexpr float reductionByHandling = .25f;  // full handling gives a car the limits of one that is a quarter slower
  const float curvePosition = Clamp01(_rbVelMag / curveEnd) * (1 - reductionByHandling * _handling_statP);
  return {.min = minGripCurve->Evaluate(curvePosition), .max = tuning.HighSpeedFrictionCeiling.Evaluate(curvePosition)};
}

// Increases the grip if it is below minGrip. At a standstill, the whole difference is added; at the top speed, 60 % of it; and less
// in a drift or in the air.
float DriftHandling::RaiseGrip(float grip, float minGrip) const {
  constexpr float weight = .6f, extraWeightWhenSlow = .4f;
  constexpr float driftFadeStart = .25f, driftFadeRange = .75f;
  const float missingGrip = std::max(minGrip - grip, 0.f);
  const float driftFactor = 1 - Clamp01(_driftP - driftFadeStart) / driftFadeRange;
  return grip + driftFactor * _airBourneFrictionState * missingGrip * (weight + extraWeightWhenSlow * (1 - _currentSpeedRatio));
}

// Reduces the grip if it exceeds maxGrip: by 75 % of the excess for players, and by 20 % for rivals. It is less for cars with good
// handling, and when steering beyond half lock.
float DriftHandling::LowerGrip(float grip, float maxGrip) const {
  constexpr float weight = .75f, weightForRivals = .2f;
  constexpr float steerFadeStart = .5f;
  constexpr float reductionByHandling = .25f;
  const float excessGrip = std::max(grip - maxGrip, 0.f);
  const float steerFactor = 1 - Clamp01(SteeringAmount() - steerFadeStart);
  const float handlingFactor = 1 - reductionByHandling * _handling_statP;
  const bool isRival = _car->driverType == DriftCar::DRIVERTYPE::AI;
  return grip - steerFactor * excessGrip * handlingFactor * (isRival ? weightForRivals : weight);
}

// Returns 1 while driving straight, and less in a drift, down to 0 in a full one. The factor rises again when the car moves
// backwards.
float DriftHandling::GripFactorOfDrift(float alignment) const {
  constexpr float lowSpeed = 40;  // m/s; slower cars keep their grip in deeper drifts
  constexpr float baseFadeStart = .5f, delayWhenSlow = .3f;
  const float fadeStart = (1 - Clamp01(_rbVelMag / lowSpeed)) * delayWhenSlow + baseFadeStart;
  const float factor = 1 - Clamp01(_driftP - fadeStart) / (1 - fadeStart);
  return alignment < 0 ? factor + (1 - factor) * Clamp01(alignment * alignment) : factor;
}

// Returns the weight of the drift grip. For players it grows from .25 while driving straight to 14 in a full drift.
float DriftHandling::DriftGripWeight() const {
  const float drift = _driftP;
  const float baseWeight = IsPlayer() ? .25f : .75f;

  constexpr float steerGain = 4;  // steering has its full effect from a quarter of full lock
  constexpr float slidingWeight = 5.75f;
  const float steer = Clamp01(steerGain * SteeringAmount());
  const float sliding = IsPlayer() ? drift * drift * drift * (steer * steer) : drift * drift;

  constexpr float deepDriftWeight = 6;
  const float deepDrift = deepDriftWeight * drift * drift * drift * drift;

  // Keeps cars from turning round in deep drifts.
  constexpr float antiSpinWeight = 2, antiSpinStart = .8f, antiSpinRange = .2f;
  const float antiSpin = antiSpinWeight * Clamp01(drift - antiSpinStart) / antiSpinRange;

  return sliding * slidingWeight + baseWeight + deepDrift + antiSpin;
}

float DriftHandling::SteeringAmount() const { return std::abs(_car->CInput()->CurrentSteer()); }

}  // namespace KovraEngine
