#include "core/Timers.h"
#include "game/audio/CarAudio.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr GripTuning gripTuning;

// ---- strength of the grip

// Lower and upper limit of the drift grip at the current speed: about .01 to .6 for a player at 50 m/s.
DriftHandling::GripRange DriftHandling::GripAtSpeed() const {
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool hasHeavyTraits = IsHeavy() && !(race->Level() && race->Level()->IgnoreClassFrictionTraits);
  const engine::Curve* minGripCurve = &tuning.LowSpeedFrictionFloor;
  if (hasHeavyTraits) minGripCurve = &tuning.LowSpeedFrictionFloorHeavy;
  else if (IsLight()) minGripCurve = &tuning.LowSpeedFrictionFloorLight;
  const float curvePosition =
      Clamp01(_rbVelMag / gripTuning.maxCurveSpeed) * (1 - gripTuning.curveReductionByHandling * _handling_statP);
  return {minGripCurve->Evaluate(curvePosition), tuning.HighSpeedFrictionCeiling.Evaluate(curvePosition)};
}

// Increases the grip if it is below minGrip. At a standstill, the whole difference is added; at the top speed, 60 % of it; and less
// in a drift or in the air.
float DriftHandling::RaiseGrip(float grip, float minGrip) const {
  const float change = Clamp(grip, minGrip, 1) - grip;
  const float driftFactor = 1 - Clamp01(_driftP - gripTuning.raiseFadeStart) / gripTuning.raiseFadeRange;
  const float weight = gripTuning.raiseWeight + gripTuning.raiseWeightWhenSlow * (1 - _currentSpeedRatio);
  return grip + driftFactor * _airBourneFrictionState * change * weight;
}

// Reduces the grip if it exceeds maxGrip. For the player's car on a straight, 75 % of the excess is removed; less while steering.
float DriftHandling::LowerGrip(float grip, float maxGrip, float steer) const {
  const float change = Clamp(grip, 0, maxGrip) - grip;
  const float steerFactor = 1 - Clamp01(steer - gripTuning.lowerFadeStart);
  const float handlingFactor = 1 - gripTuning.lowerReductionByHandling * _handling_statP;
  const bool isRival = _car->driverType == DriftCar::DRIVERTYPE::AI;
  return grip + steerFactor * change * handlingFactor * (isRival ? gripTuning.lowerWeightForRivals : gripTuning.lowerWeight);
}

// Grip factor: 1 while driving straight, falling to 0 in a full drift, and rising again when the car moves backwards.
float DriftHandling::GripFactorOfDrift(float alignment) const {
  const float fadeStart =  // .5 to .8
      (1 - Clamp01(_rbVelMag / gripTuning.lowSpeed)) * gripTuning.driftFadeDelayWhenSlow + gripTuning.driftFadeStart;
  const float factor = 1 - Clamp01(_driftP - fadeStart) / (1 - fadeStart);
  return alignment < 0 ? factor + (1 - factor) * Clamp01(alignment * alignment) : factor;
}

// Share of the grip that is lost at low speed: up to a quarter in a full drift.
float DriftHandling::GripLossAtLowSpeed() const {
  const float classFactor = IsHeavy() ? gripTuning.lowSpeedLossOfHeavyCar : 1;
  return (1 - _currentSpeedRatio) * classFactor * gripTuning.lowSpeedLoss;
}

// Grip of a wheel while drifting. steer: 0 to 1; alignment: see WheelGrip.
float DriftHandling::DriftGrip(float steer, float alignment) const {
  const float speed = _rbVelMag, airGrip = _airBourneFrictionState;
  float tyreGrip = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) tyreGrip /= 2;
  const auto [minGrip, maxGrip] = GripAtSpeed();
  const float limitedGrip = LowerGrip(RaiseGrip(tyreGrip, minGrip), maxGrip, steer);

  const float gearBonus = (1 - Clamp01(_gearSpeedRaw / gripTuning.gearRange)) * gripTuning.lowGearBonus;
  float grip = airGrip * airGrip * limitedGrip + gearBonus;
  if (speed > gripTuning.highSpeed)
    grip -= grip * gripTuning.highSpeedLoss * Clamp01((speed - gripTuning.highSpeedLossStart) / gripTuning.highSpeedLossRange);
  grip *= GripFactorOfDrift(alignment);
  const float driftFactor = gripTuning.lowSpeedLossPerDrift * _driftP + gripTuning.lowSpeedLossBase;
  return grip - GripLossAtLowSpeed() * grip * driftFactor;
}

// Weight of the drift grip. For players it grows from .25 while driving straight to 14 in a full drift.
float DriftHandling::DriftGripWeight(float steer) const {
  const float drift = _driftP, fullSteer = Clamp01(gripTuning.steerGain * steer);
  const float sliding = IsPlayer() ? drift * drift * drift * (fullSteer * fullSteer) : drift * drift;
  const float baseWeight = IsPlayer() ? gripTuning.baseWeight : gripTuning.baseWeightOfRivals;
  const float deepDriftWeight = gripTuning.drift4Weight * drift * drift * drift * drift;
  const float antiSpinWeight = gripTuning.antiSpinWeight * Clamp01(drift - gripTuning.antiSpinStart) / gripTuning.antiSpinRange;
  return sliding * gripTuning.driftWeight + baseWeight + deepDriftWeight + antiSpinWeight;
}

// ---- forces on a wheel

// Moves a point to the height of the centre of mass. Grip and drive forces at road level would overturn cars in bends.
Vector3 DriftHandling::AtCentreOfMassHeight(Vector3 point) const {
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
  const float steeringChange = std::abs(_clampedTurnAngle - _passiveSteerMatchEased);
  return {.weight = index < rearLeft ? frontWeight : rearWeight,
      .alignment = Dot(VelocityNormal(), _TransformForward),
      .sidewaysSpeed = Dot(_TransformRight, velocity()),
      .knockDivisor = _knockFrictionLoss > 0 ? gripTuning.knockLoss * _knockFrictionLoss + 1 : 1,
      .steerStability = Clamp01(1 - gripTuning.suddenSteerLoss * steeringChange)};
}

// Sideways force that lets the car drift, for a mass of 1.
Vector3 DriftHandling::DriftForce(int index, const WheelGrip& wheel) const {
  const float turnAngle = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  const float grip = DriftGrip(steer, wheel.alignment) / wheel.knockDivisor;
  Vector3 force = _TransformRight * (-wheel.sidewaysSpeed * grip * _rbVelMag * wheel.weight * DriftGripWeight(steer));
  if (!NavigatorHasControl() && turnAngle < gripTuning.smallSteer) {
    const float steerRatio = turnAngle / gripTuning.smallSteer;
    force *= Clamp(steerRatio * steerRatio, gripTuning.minGripAtSmallSteer, 1);
  }
  force *= GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(wheel.steerStability + gripTuning.minGripAtSuddenSteer);
  // Wrecks get a small push along the world's axes instead, wherever they slide. What stops them is PushWreck.
  return DidCrash() ? glm::clamp(force, Vector3(gripTuning.minWreckPush), Vector3(gripTuning.maxWreckPush)) : force;
}

// Sideways force that holds the car while it is hardly steered, for a mass of 1.
Vector3 DriftHandling::PassiveForce(const WheelGrip& wheel) const {
  const float airGrip = _airBourneFrictionState, steerStability = DidCrash() ? 1 : wheel.steerStability;
  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  if (DidCrash()) passiveGrip = std::max(passiveGrip, gripTuning.minWreckPassiveGrip);
  const float tolerance = tuning.passiveFrictionTolerance.Evaluate(std::abs(_clampedTurnAngle));
  const Vector3 force = _TransformRight *
      (steerStability * -wheel.sidewaysSpeed * _rbVelMag * passiveGrip * wheel.weight * tolerance * airGrip * airGrip /
          wheel.knockDivisor);
  return IsPlayer() ? force : force * Clamp01(_car->TimeSinceLastHitByPlayer());  // a rammed rival slides for a second
}

// Applies a force for a mass of 1 to a wheel, and stores it for the next step.
void DriftHandling::PushWheel(int index, Vector3 force) {
  const Vector3 point = AtCentreOfMassHeight(_wheelData[index].ContactPoint);
  _carForces[index].AddForce(force * carRB->Mass());
  carRB->AddForceAtPosition(force * carRB->Mass(), point);
}

// Lets a wreck slide to a halt.
void DriftHandling::PushWreck(int index, float sidewaysSpeed) {
  // Limit at which four wheels stop the whole sideways speed in one step.
  const float maxStoppingRate = 1 / (4 * engine::Clock::delta);
  const float stoppingRate = std::min(_rbVelMag * gripTuning.wreckSidewaysGrip, maxStoppingRate);
  PushWheel(index, _TransformRight * (-sidewaysSpeed * stoppingRate));
  PushWheel(index, velocity() * -gripTuning.wreckDrag);
}

// Applies the sideways grip of one wheel, and the drag of braking and reversing.
void DriftHandling::ApplyWheelFriction(int index) {
  const WheelGrip wheel = GripOfWheel(index);
  const float alignment = wheel.alignment;
  if (IsBraking()) {
    const float brakeStrength = Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1);  // fades in the last second
    PushWheel(index, velocity() * (-brakeStrength * gripTuning.brakeDrag));
  }
  if (alignment < 0) PushWheel(index, velocity() * (-gripTuning.reverseDrag * alignment * alignment));

  const Vector3 driftForce = DriftForce(index, wheel);
  PushWheel(index, WithoutBrakingPart(driftForce, alignment));
  _dragCompensationVec +=
      driftForce * (gripTuning.driftCost * _airBourneFrictionState * wheel.weight * gripTuning.driftCostPerWeight * (1 - _driftP));
  _carForces[index].DragCompensation = _dragCompensationVec;

  if (DidCrash()) _clampedTurnAngle = _knockFrictionLoss = 0;  // a wreck has no driver
  PushWheel(index, WithoutBrakingPart(PassiveForce(wheel), alignment));
  if (DidCrash()) PushWreck(index, wheel.sidewaysSpeed);
  PushWheel(index, driftForce * gripTuning.extraDriftGrip);
}

// Applies the forces of the last step to a wheel again.
void DriftHandling::ReapplyWheelFriction(int index) {
  _dragCompensationVec += _carForces[index].DragCompensation;
  _carForces[index].ApplyForces(*carRB, AtCentreOfMassHeight(_wheelData[index].ContactPoint));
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
  const Vector3 offset = _TransformPosition - *_lastPosition,
                longitudinalOffset = offset - _TransformRight * Dot(_TransformRight, offset);
  if (longitudinalOffset == offset) return;
  _TransformPosition = *_lastPosition + longitudinalOffset;
  object->Transform()->SetPosition(_TransformPosition);
}

}  // namespace KovraEngine
