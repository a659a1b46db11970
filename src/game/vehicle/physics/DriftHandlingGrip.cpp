#include "core/Timers.h"
#include "game/audio/CarAudio.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

// The tyres hold a car sideways with two forces. The drift force lets it slide while it steers; the passive force ends the slide as
// soon as it drives straight on. Both are: sideways speed × speed × grip × weight of the wheel. The drift force has another factor,
// DriftGripWeight. Forces are for a mass of 1. Drift, steering, stats and speed ratio range from 0 to 1.

// ---- strength of the drift force

// Lower and upper limit of the drift grip at the current speed: for a player at 50 m/s, from less than .01 up to .6.
DriftHandling::GripRange DriftHandling::GripAtSpeed() const {
  constexpr float curveEnd = 80;               // m/s
  constexpr float reductionByHandling = .25f;  // full handling gives a car the limits of one that is a quarter slower
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool hasHeavyTraits = IsHeavy() && !(race->Level() && race->Level()->IgnoreClassFrictionTraits);
  const engine::Curve* minGripCurve = &tuning.LowSpeedFrictionFloor;
  if (hasHeavyTraits) minGripCurve = &tuning.LowSpeedFrictionFloorHeavy;
  else if (IsLight()) minGripCurve = &tuning.LowSpeedFrictionFloorLight;
  const float curvePosition = Clamp01(_rbVelMag / curveEnd) * (1 - reductionByHandling * _handling_statP);
  return {minGripCurve->Evaluate(curvePosition), tuning.HighSpeedFrictionCeiling.Evaluate(curvePosition)};
}

// Increases the grip if it is below minGrip. At a standstill, the whole difference is added; at the top speed, 60 % of it; and less
// in a drift or in the air.
float DriftHandling::RaiseGrip(float grip, float minGrip) const {
  constexpr float weight = .6f, extraWeightWhenSlow = .4f;
  constexpr float driftFadeStart = .25f, driftFadeRange = .75f;
  const float change = Clamp(grip, minGrip, 1) - grip;
  const float driftFactor = 1 - Clamp01(_driftP - driftFadeStart) / driftFadeRange;
  return grip + driftFactor * _airBourneFrictionState * change * (weight + extraWeightWhenSlow * (1 - _currentSpeedRatio));
}

// Reduces the grip if it exceeds maxGrip: by 75 % of the excess for players, and by 20 % for rivals. It is less for cars with good
// handling, and when steering beyond half lock.
float DriftHandling::LowerGrip(float grip, float maxGrip, float steer) const {
  constexpr float weight = .75f, weightForRivals = .2f;
  constexpr float steerFadeStart = .5f;
  constexpr float reductionByHandling = .25f;
  const float change = Clamp(grip, 0, maxGrip) - grip;
  const float steerFactor = 1 - Clamp01(steer - steerFadeStart);
  const float handlingFactor = 1 - reductionByHandling * _handling_statP;
  const bool isRival = _car->driverType == DriftCar::DRIVERTYPE::AI;
  return grip + steerFactor * change * handlingFactor * (isRival ? weightForRivals : weight);
}

// Grip factor: 1 while driving straight, falling to 0 in a full drift, and rising again when the car moves backwards. alignment:
// see WheelGrip.
float DriftHandling::GripFactorOfDrift(float alignment) const {
  constexpr float lowSpeed = 40;  // m/s; slower cars keep their grip in deeper drifts
  constexpr float baseFadeStart = .5f, delayWhenSlow = .3f;
  const float fadeStart = (1 - Clamp01(_rbVelMag / lowSpeed)) * delayWhenSlow + baseFadeStart;
  const float factor = 1 - Clamp01(_driftP - fadeStart) / (1 - fadeStart);
  return alignment < 0 ? factor + (1 - factor) * Clamp01(alignment * alignment) : factor;
}

// Grip of the tyres while steering, within the limits for this speed. steer: 0 to 1.
float DriftHandling::LimitedTyreGrip(float steer) const {
  float tyreGrip = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) tyreGrip /= 2;
  const auto [minGrip, maxGrip] = GripAtSpeed();
  return LowerGrip(RaiseGrip(tyreGrip, minGrip), maxGrip, steer);
}

// Grip of a wheel while drifting. steer: 0 to 1; alignment: see WheelGrip.
float DriftHandling::DriftGrip(float steer, float alignment) const {
  const float speed = _rbVelMag, airGrip = _airBourneFrictionState;
  // Practically a constant .06, since the gear speed is at most 1. Races are tuned for the small deviation.
  constexpr float lowGearBonus = .06f, gearRange = 55;
  const float gearBonus = (1 - Clamp01(_gearSpeedRaw / gearRange)) * lowGearBonus;
  float grip = airGrip * airGrip * LimitedTyreGrip(steer) + gearBonus;

  // Fast cars slide more: from 60 m/s on, 13 % of the grip is lost at once, and 88 % at 90 m/s.
  constexpr float highSpeed = 60, highSpeedLoss = .88f;
  constexpr float lossStart = 55, lossRange = 35;  // m/s
  if (speed > highSpeed) grip -= grip * highSpeedLoss * Clamp01((speed - lossStart) / lossRange);

  grip *= GripFactorOfDrift(alignment);

  // Slow cars lose up to a quarter of the rest: most in a full drift, and heavy cars half as much as others.
  constexpr float lowSpeedLoss = .25f, lossFactorOfHeavyCar = .5f;
  constexpr float lossWhenStraight = .25f, lossPerDrift = .75f;
  const float slowness = 1 - _currentSpeedRatio;
  const float maxLoss = slowness * (IsHeavy() ? lossFactorOfHeavyCar : 1) * lowSpeedLoss;
  return grip - maxLoss * grip * (lossPerDrift * _driftP + lossWhenStraight);
}

// Weight of the drift grip. For players it grows from .25 while driving straight to 14 in a full drift.
float DriftHandling::DriftGripWeight(float steer) const {
  constexpr float steerGain = 4;  // steering has its full effect from a quarter of full lock
  constexpr float slidingWeight = 5.75f, deepDriftWeight = 6;
  constexpr float antiSpinWeight = 2, antiSpinStart = .8f, antiSpinRange = .2f;  // keeps cars from turning round in deep drifts
  const float drift = _driftP, fullSteer = Clamp01(steerGain * steer);
  const float sliding = IsPlayer() ? drift * drift * drift * (fullSteer * fullSteer) : drift * drift;
  const float baseWeight = IsPlayer() ? .25f : .75f;
  const float deepDrift = deepDriftWeight * drift * drift * drift * drift;
  const float antiSpin = antiSpinWeight * Clamp01(drift - antiSpinStart) / antiSpinRange;
  return sliding * slidingWeight + baseWeight + deepDrift + antiSpin;
}

// ---- forces on a wheel

// Moves a point to the height of the centre of mass. Grip and drive forces at road level would overturn cars in bends.
Vector3 DriftHandling::AtCenterOfMassHeight(Vector3 point) const {
  return point + _TransformUp * Dot(_TransformUp, carRB->WorldCenterOfMass() - point);
}

// Removes the braking part of the grip force for the player's car. Tyres push a car at right angles to its heading, which also
// slows it down: a bend would cost a quarter of the speed within half a second. The more the car turns sideways, the less is
// removed.
Vector3 DriftHandling::WithoutBrakingPart(Vector3 grip, float alignment) const {
  if (!IsPlayer() || DidCrash() || alignment < 0) return grip;
  return grip - VelocityNormal() * (Dot(grip, VelocityNormal()) * alignment);
}

DriftHandling::WheelGrip DriftHandling::GripOfWheel(int index) const {
  constexpr float frontWeight = .2f, rearWeight = .4f;
  constexpr float knockLoss = 10;       // a full knock divides the grip by 11
  constexpr float suddenSteerLoss = 6;  // a sudden change by a sixth of full lock costs all stability
  const float steeringChange = std::abs(_clampedTurnAngle - _passiveSteerMatchEased);
  return {.weight = index < rearLeft ? frontWeight : rearWeight,
      .alignment = Dot(VelocityNormal(), _TransformForward),
      .sidewaysSpeed = Dot(_TransformRight, velocity()),
      .knockDivisor = _knockFrictionLoss > 0 ? knockLoss * _knockFrictionLoss + 1 : 1,
      .steerStability = Clamp01(1 - suddenSteerLoss * steeringChange)};
}

// Sideways force that lets the car drift.
Vector3 DriftHandling::DriftForce(int index, const WheelGrip& wheel) const {
  const float turnAngle = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  const float grip = DriftGrip(steer, wheel.alignment) / wheel.knockDivisor;
  Vector3 force = _TransformRight * (-wheel.sidewaysSpeed * grip * _rbVelMag * wheel.weight * DriftGripWeight(steer));

  // A car that hardly steers is held by the passive force instead, unless the computer drives it.
  constexpr float smallSteer = .3f, minGripAtSmallSteer = .25f;
  if (!NavigatorHasControl() && turnAngle < smallSteer) {
    const float steerRatio = turnAngle / smallSteer;
    force *= Clamp(steerRatio * steerRatio, minGripAtSmallSteer, 1);
  }

  constexpr float minGripAtSuddenSteer = .75f;
  force *= GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(wheel.steerStability + minGripAtSuddenSteer);

  // Wrecks get a small push along the world's axes instead, wherever they slide. What stops them is PushWreck.
  constexpr float minWreckPush = .1f, maxWreckPush = 1;  // m/s²
  return DidCrash() ? glm::clamp(force, Vector3(minWreckPush), Vector3(maxWreckPush)) : force;
}

// Sideways force that holds the car while it is hardly steered.
Vector3 DriftHandling::PassiveForce(const WheelGrip& wheel) const {
  constexpr float minWreckGrip = .1f;
  const float airGrip = _airBourneFrictionState, steerStability = DidCrash() ? 1 : wheel.steerStability;
  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  if (DidCrash()) passiveGrip = std::max(passiveGrip, minWreckGrip);
  const float tolerance = tuning.passiveFrictionTolerance.Evaluate(std::abs(_clampedTurnAngle));
  const Vector3 force = _TransformRight *
      (steerStability * -wheel.sidewaysSpeed * _rbVelMag * passiveGrip * wheel.weight * tolerance * airGrip * airGrip /
          wheel.knockDivisor);
  return IsPlayer() ? force : force * Clamp01(_car->TimeSinceLastHitByPlayer());  // a rammed rival slides for a second
}

// Applies a force to a wheel and records it. Rivals compute their grip in every other step only, and reuse it in between.
void DriftHandling::PushWheel(int index, Vector3 force) {
  const Vector3 point = AtCenterOfMassHeight(_wheelData[index].ContactPoint);
  _carForces[index].AddForce(force * carRB->Mass());
  carRB->AddForceAtPosition(force * carRB->Mass(), point);
}

// Lets a wreck slide to a halt.
void DriftHandling::PushWreck(int index, float sidewaysSpeed) {
  constexpr float sidewaysGrip = .2f;
  constexpr float drag = .1f;  // share of the velocity that each wheel takes per second
  // Limit at which four wheels stop the whole sideways speed in one step
  const float maxStoppingRate = 1 / (4 * engine::Clock::delta);
  const float stoppingRate = std::min(_rbVelMag * sidewaysGrip, maxStoppingRate);
  PushWheel(index, _TransformRight * (-sidewaysSpeed * stoppingRate));
  PushWheel(index, velocity() * -drag);
}

// Adds the cost of a wheel's drift force to _dragCompensationVec, the sum for all wheels. RecoverStraightLineSpeed returns some of
// it as thrust.
void DriftHandling::AddDriftCost(int index, const WheelGrip& wheel, Vector3 driftForce) {
  constexpr float cost = 50, costFactor = 1.2f;  // multiplied separately, since races depend on the rounding
  _dragCompensationVec += driftForce * (cost * _airBourneFrictionState * wheel.weight * costFactor * (1 - _driftP));
  _carForces[index].DragCompensation = _dragCompensationVec;
}

// Applies the sideways grip of one wheel, and the drag of braking and reversing.
void DriftHandling::ApplyWheelFriction(int index) {
  // Shares of the velocity that each wheel takes per second. The brakes take 1.3 × .1 of it; one factor of .13 would be rounded
  // differently, and races would no longer run exactly as before.
  constexpr float brakeDrag = 1.3f, brakeDragFactor = .1f;
  constexpr float reverseDrag = .016f;
  const WheelGrip wheel = GripOfWheel(index);
  const float alignment = wheel.alignment;
  if (IsBraking()) {
    const float brakeStrength = Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1);  // fades in the last second of braking
    PushWheel(index, velocity() * (-brakeStrength * brakeDrag * brakeDragFactor));
  }
  if (alignment < 0) PushWheel(index, velocity() * (-reverseDrag * alignment * alignment));

  const Vector3 driftForce = DriftForce(index, wheel);
  PushWheel(index, WithoutBrakingPart(driftForce, alignment));
  AddDriftCost(index, wheel, driftForce);

  if (DidCrash()) _clampedTurnAngle = _knockFrictionLoss = 0;  // a wreck has no driver
  PushWheel(index, WithoutBrakingPart(PassiveForce(wheel), alignment));
  if (DidCrash()) PushWreck(index, wheel.sidewaysSpeed);

  constexpr float brakingShare = .035f;  // a drift brakes the car a little: this share of its force keeps the braking part
  PushWheel(index, driftForce * brakingShare);
}

// Applies the forces of the last step to a wheel again. DragCompensation of each wheel already includes the previous wheels, so the
// sum for rivals is higher than the real cost. Their handling is tuned for the additional thrust.
void DriftHandling::ReapplyWheelFriction(int index) {
  _dragCompensationVec += _carForces[index].DragCompensation;
  _carForces[index].ApplyForces(*carRB, AtCenterOfMassHeight(_wheelData[index].ContactPoint));
}

// ---- braking and standing

void DriftHandling::ApplyManualBrakes() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (IsBoosting()) {  // braking forfeits the rest of the boost, but not what the meter has gained since the boost began
    const float gainedLevel = BoostMeter();
    EndBoost({.resetMeter = true});
    RefillBoost(gainedLevel);
  } else if (Ref<KovraAudio::CarAudio> audio = _car->Audio(); audio && IsPlayer()) audio->Brake();
  _manualBrakeBuffer = PARAM_maxBrakeForce;
}

// While the race isn't running, keeps a stationary car from creeping sideways. It may still roll forwards and backwards.
void DriftHandling::PreventCreeping() {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::paused || DidCrash()) return;
  if (race->IsCarEngineEnabled() || engine::Magnitude(velocity()) >= 1) {
    _lastPosition.reset();
    return;
  }
  if (!_lastPosition) _lastPosition = _TransformPosition;
  const Vector3 offset = _TransformPosition - *_lastPosition;
  const Vector3 longitudinalOffset = offset - _TransformRight * Dot(_TransformRight, offset);
  if (longitudinalOffset == offset) return;  // the car hasn't moved sideways
  _TransformPosition = *_lastPosition + longitudinalOffset;
  object->Transform()->SetPosition(_TransformPosition);
}

}  // namespace KovraEngine
