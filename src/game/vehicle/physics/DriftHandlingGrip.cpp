#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr GripTuning gripTuning;

// ---- strength of the grip

// Lower and upper limit of the drift grip at the current speed.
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

// Grip factor: 1 while driving straight, less the further the car drifts, and rising again when it moves backwards.
float DriftHandling::GripFactorOfDrift(float alignment) const {
  const float fadeStart =
      (1 - Clamp01(_rbVelMag / gripTuning.lowSpeed)) * gripTuning.driftFadeDelayWhenSlow + gripTuning.driftFadeStart;
  const float factor = 1 - Clamp01(_driftP - fadeStart) / (1 - fadeStart);
  return alignment < 0 ? factor + (1 - factor) * Clamp01(alignment * alignment) : factor;
}

// Grip of a wheel while drifting. steer: 0 to 1; alignment: cosine between heading and velocity, negative when moving backwards.
float DriftHandling::DriftGrip(float steer, float alignment) const {
  const float speed = _rbVelMag, drift = _driftP, slowness = 1 - _currentSpeedRatio;
  const float airGrip = _airBourneFrictionState;
  float baseGrip = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) baseGrip /= 2;
  const auto [minGrip, maxGrip] = GripAtSpeed();

  // Raised towards the minimum, less while drifting.
  const float missingGrip = Clamp(baseGrip, minGrip, 1) - baseGrip;
  const float raiseFade = 1 - Clamp01(drift - gripTuning.raiseFadeStart) / gripTuning.raiseFadeRange;
  const float raiseWeight = gripTuning.raiseWeight + gripTuning.raiseWeightWhenSlow * slowness;
  const float raised = baseGrip + raiseFade * airGrip * missingGrip * raiseWeight;

  // Lowered towards the maximum, less while steering.
  const float excessGrip = Clamp(raised, 0, maxGrip) - raised;  // 0 or negative
  const float lowerFade = 1 - Clamp01(steer - gripTuning.lowerFadeStart);
  const float handlingFactor = 1 - gripTuning.lowerReductionByHandling * _handling_statP;
  const bool isRival = _car->driverType == DriftCar::DRIVERTYPE::AI;
  const float lowerWeight = isRival ? gripTuning.lowerWeightForRivals : gripTuning.lowerWeight;
  const float lowered = raised + lowerFade * excessGrip * handlingFactor * lowerWeight;

  const float gearBonus = (1 - Clamp01(_gearSpeedRaw / gripTuning.gearRange)) * gripTuning.lowGearBonus;
  float grip = airGrip * airGrip * lowered + gearBonus;
  if (speed > gripTuning.highSpeed)
    grip -= grip * gripTuning.highSpeedLoss * Clamp01((speed - gripTuning.highSpeedLossStart) / gripTuning.highSpeedLossRange);
  grip *= GripFactorOfDrift(alignment);

  const float classFactor = IsHeavy() ? gripTuning.lowSpeedLossOfHeavyCar : 1;
  const float driftFactor = gripTuning.lowSpeedLossPerDrift * drift + gripTuning.lowSpeedLossBase;
  return grip - slowness * classFactor * gripTuning.lowSpeedLoss * grip * driftFactor;
}

// Weight of the drift grip, which grows with the drift.
float DriftHandling::DriftGripWeight(float steer) const {
  const float drift = _driftP;
  const float steered = Clamp01(gripTuning.steerGain * steer) * Clamp01(gripTuning.steerGain * steer);
  const float sliding = IsPlayer() ? drift * drift * drift * steered : drift * drift;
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

// Tyres push a car at right angles to its heading, which also slows it down: a bend would cost a quarter of the speed within half a
// second. For the player's car, this removes the braking part of the force. The more the car turns sideways, the less is removed.
Vector3 DriftHandling::WithoutBrakingPart(Vector3 grip, float alignment) const {
  if (!IsPlayer() || DidCrash() || alignment < 0) return grip;
  return grip - VelocityNormal() * (Dot(grip, VelocityNormal()) * alignment);
}

DriftHandling::WheelGrip DriftHandling::GripOfWheel(int index) const {
  constexpr float frontWeight = .2f, rearWeight = .4f;
  const float steeringChange = std::abs(_clampedTurnAngle - _passiveSteerMatchEased);
  return {.weight = index < 2 ? frontWeight : rearWeight,
      .alignment = Dot(VelocityNormal(), _TransformForward),
      .sidewaysSpeed = Dot(_TransformRight, velocity()),
      .knockDivisor = _knockFrictionLoss > 0 ? gripTuning.knockLoss * _knockFrictionLoss + 1 : 1,
      .steerStability = Clamp01(1 - gripTuning.suddenSteerLoss * steeringChange)};
}

// Sideways force that lets the car drift.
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
  return DidCrash() ? glm::clamp(force, Vector3(gripTuning.minWreckGrip), Vector3(gripTuning.maxWreckGrip)) : force;
}

// Sideways force that holds the car while it is hardly steered.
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

// Applies the sideways grip of one wheel, and the drag of braking and reversing.
void DriftHandling::ApplyWheelFriction(int index, bool reusesGrip) {
  const Vector3 point = AtCentreOfMassHeight(_wheelData[index].ContactPoint), currentVelocity = velocity();
  CarForces& cachedForces = _carForces[index];
  if (IsBraking()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(Timers::GameFixedDP());
  if (reusesGrip) {
    _dragCompensationVec += cachedForces.DragCompensation;
    cachedForces.ApplyForces(*carRB, point);
    return PreventCreeping();
  }
  const float mass = carRB->Mass();
  const auto push = [&](Vector3 acceleration) {
    cachedForces.AddForce(acceleration * mass);
    carRB->AddForceAtPosition(acceleration * mass, point);
  };
  const WheelGrip wheel = GripOfWheel(index);
  if (IsBraking()) {
    const float brakeStrength = Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1);  // fades in the last second
    push(currentVelocity * (-brakeStrength * gripTuning.brakeDrag * gripTuning.brakeDrag2));
  }
  if (wheel.alignment < 0) push(currentVelocity * (-gripTuning.reverseDrag * wheel.alignment * wheel.alignment));

  const Vector3 driftForce = DriftForce(index, wheel);
  push(WithoutBrakingPart(driftForce, wheel.alignment));
  _dragCompensationVec +=
      driftForce * (gripTuning.driftDrag * _airBourneFrictionState * wheel.weight * gripTuning.driftDrag2 * (1 - _driftP));
  cachedForces.DragCompensation = _dragCompensationVec;

  if (DidCrash()) _clampedTurnAngle = _knockFrictionLoss = 0;  // nobody steers a wreck
  push(WithoutBrakingPart(PassiveForce(wheel), wheel.alignment));
  if (DidCrash()) {
    // Limit at which four wheels stop the whole sideways speed in one step.
    const float maxStoppingRate = 1 / (4 * engine::Clock::delta);
    const float stoppingRate = std::min(_rbVelMag * gripTuning.wreckSidewaysGrip, maxStoppingRate);
    push(_TransformRight * (-wheel.sidewaysSpeed * stoppingRate));
    push(currentVelocity * -gripTuning.wreckDrag);
  }
  push(driftForce * gripTuning.extraDriftGrip);
  PreventCreeping();
}

// Outside the driving states, keeps a stationary car from creeping sideways. It may still roll forwards and backwards.
void DriftHandling::PreventCreeping() {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::paused || DidCrash()) return;
  if (race->IsCarEngineEnabled() || engine::Magnitude(velocity()) >= 1) {
    _lastPosition = engine::Vector3Zero;  // will be set again where the car stops
    return;
  }
  if (_lastPosition == engine::Vector3Zero) _lastPosition = _TransformPosition;
  const Vector3 offset = _TransformPosition - _lastPosition,
                longitudinalOffset = offset - _TransformRight * Dot(_TransformRight, offset);
  if (longitudinalOffset == offset) return;
  _TransformPosition = _lastPosition + longitudinalOffset;
  object->Transform()->SetPosition(_TransformPosition);
}

}  // namespace KovraEngine
