#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr GripTuning gripTuning;
static constexpr DriveTuning driveTuning;
static constexpr RecoveryTuning recoveryTuning;

// Moves a point to the height of the centre of mass. Grip and drive forces at road level would overturn cars in bends.
Vector3 DriftHandling::AtCentreOfMassHeight(Vector3 point) const {
  return point + _TransformUp * Dot(_TransformUp, carRB->WorldCenterOfMass() - point);
}

void DriftHandling::AddForceAtPosition(Vector3 force, Vector3 position, int index) {
  _carForces[index].AddForce(force);
  carRB->AddForceAtPosition(force, position);
}

// ---- grip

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
  const float speed = _rbVelMag, drift = _driftP, speedRatio = _currentSpeedRatio, handling = _handling_statP;
  const float airGrip = _airBourneFrictionState;
  float baseGrip = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) baseGrip /= 2;

  const auto [minGrip, maxGrip] = GripAtSpeed();
  const float raised = baseGrip +
      (1 - Clamp01(drift - gripTuning.raiseFadeStart) / gripTuning.raiseFadeRange) * airGrip *
          (Clamp(baseGrip, minGrip, 1) - baseGrip) * (gripTuning.raiseWeight + gripTuning.raiseWeightWhenSlow * (1 - speedRatio));
  const float lowerWeight = _car->driverType == DriftCar::DRIVERTYPE::AI ? gripTuning.lowerWeightForRivals : gripTuning.lowerWeight;
  const float lowered = raised +
      (1 - Clamp01(steer - gripTuning.lowerFadeStart)) * (Clamp(raised, 0, maxGrip) - raised) *
          (1 - gripTuning.lowerReductionByHandling * handling) * lowerWeight;
  float grip = airGrip * airGrip * lowered + (1 - Clamp01(_gearSpeedRaw / gripTuning.gearRange)) * gripTuning.lowGearBonus;
  if (speed > gripTuning.highSpeed)
    grip -= grip * gripTuning.highSpeedLoss * Clamp01((speed - gripTuning.highSpeedLossStart) / gripTuning.highSpeedLossRange);
  grip *= GripFactorOfDrift(alignment);
  return grip -
      (1 - speedRatio) * (IsHeavy() ? gripTuning.lowSpeedLossOfHeavyCar : 1) * gripTuning.lowSpeedLoss * grip *
      (gripTuning.lowSpeedLossPerDrift * drift + gripTuning.lowSpeedLossBase);
}

// Weight of the drift grip, which grows with the drift.
float DriftHandling::DriftGripWeight(float steer) const {
  const float drift = _driftP;
  const float steered = Clamp01(gripTuning.steerGain * steer) * Clamp01(gripTuning.steerGain * steer);
  const float sliding = IsPlayer() ? drift * drift * drift * steered : drift * drift;
  return sliding * gripTuning.driftWeight + (IsPlayer() ? gripTuning.baseWeight : gripTuning.baseWeightOfRivals) +
      gripTuning.drift4Weight * drift * drift * drift * drift +
      gripTuning.antiSpinWeight * Clamp01(drift - gripTuning.antiSpinStart) / gripTuning.antiSpinRange;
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
Vector3 DriftHandling::DriftForce(int index, const WheelGrip& grip) const {
  const float turnAngle = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  Vector3 force = _TransformRight *
      (-grip.sidewaysSpeed * (DriftGrip(steer, grip.alignment) / grip.knockDivisor) * _rbVelMag * grip.weight *
          DriftGripWeight(steer));
  if (!NavigatorHasControl() && turnAngle < gripTuning.smallSteer)
    force *= Clamp((turnAngle / gripTuning.smallSteer) * (turnAngle / gripTuning.smallSteer), gripTuning.minGripAtSmallSteer, 1);
  force *= GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(grip.steerStability + gripTuning.minGripAtSuddenSteer);
  return DidCrash() ? glm::clamp(force, Vector3(gripTuning.minWreckGrip), Vector3(gripTuning.maxWreckGrip)) : force;
}

// Sideways force that holds the car while it is hardly steered.
Vector3 DriftHandling::PassiveForce(const WheelGrip& grip) const {
  const float airGrip = _airBourneFrictionState, steerStability = DidCrash() ? 1 : grip.steerStability;
  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  if (DidCrash()) passiveGrip = std::max(passiveGrip, gripTuning.minWreckPassiveGrip);
  const float tolerance = tuning.passiveFrictionTolerance.Evaluate(std::abs(_clampedTurnAngle));
  const Vector3 force = _TransformRight *
      (steerStability * -grip.sidewaysSpeed * _rbVelMag * passiveGrip * grip.weight * tolerance * airGrip * airGrip /
          grip.knockDivisor);
  return IsPlayer() ? force : force * Clamp01(_car->TimeSinceLastHitByPlayer());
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
  const WheelGrip grip = GripOfWheel(index);
  auto push = [&](Vector3 force) { AddForceAtPosition(force * mass, point, index); };
  if (IsBraking())
    push(currentVelocity * (-Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1) * gripTuning.brakeDrag * gripTuning.brakeDrag2));
  if (grip.alignment < 0) push(currentVelocity * (-gripTuning.reverseDrag * grip.alignment * grip.alignment));

  const Vector3 driftForce = DriftForce(index, grip);
  push(WithoutBrakingPart(driftForce, grip.alignment));
  _dragCompensationVec +=
      driftForce * (gripTuning.driftDrag * _airBourneFrictionState * grip.weight * gripTuning.driftDrag2 * (1 - _driftP));
  cachedForces.DragCompensation = _dragCompensationVec;

  if (DidCrash()) _clampedTurnAngle = _knockFrictionLoss = 0;
  push(WithoutBrakingPart(PassiveForce(grip), grip.alignment));
  if (DidCrash()) {
    // Limit at which four wheels stop the whole sideways speed in one step.
    const float maxStoppingRate = 1 / (4 * engine::Clock::delta);
    push(_TransformRight * (-grip.sidewaysSpeed * std::min(_rbVelMag * gripTuning.wreckSidewaysGrip, maxStoppingRate)));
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

// ---- drive

// Applies the forces that drive the car forwards. weight: 0.5 for each rear wheel that touches the ground.
void DriftHandling::ApplyWheelTorque(Vector3 wheelPosition, float weight, float step) {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  if (_manualBrakeBuffer > 0 || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  if (!IsPlayer() && _car->Navigator() && !_car->Navigator()->HasAtleastThreeNodesAhead()) return SetVelocity(engine::Vector3Zero);

  const float speed = _rbVelMag, drift = _driftP, speedRatio = _currentSpeedRatio, uphill = _TransformForward.y;
  Thrust thrust{.point = AtCentreOfMassHeight(wheelPosition), .direction = _TransformForward, .weight = weight};
  if (uphill > 0) thrust.direction.y = Clamp(driveTuning.uphillLift * uphill, 0, driveTuning.maxUphillLift);
  const float commonSpeedRatio = Clamp01(speed / driveTuning.commonTopSpeed);
  thrust.drive = tuning.rbAccelCurve.Evaluate(speedRatio + (commonSpeedRatio - speedRatio) * driveTuning.commonSpeedWeight);
  thrust.gear = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);
  if (_carType == eCarType::Muscle) ApplyMuscleLaunch(thrust.drive, thrust.gear, step);
  thrust.factor = ((1 - driveTuning.driftLoss * drift) +
                      driveTuning.driftLossSavedByHandling * _handling_statP * driveTuning.driftLoss * drift) *
      (1 - driveTuning.steerLoss * std::abs(_clampedTurnAngle));

  if (speed < TopSpeed()) {
    if (_gearSpeedRaw > driveTuning.fullGear)
      thrust.drive = Clamp(thrust.drive, driveTuning.minThrustPerAcceleration * _accel_statP, 1);
    Push(thrust, thrust.direction * (AccelerationPower() * thrust.drive * weight * thrust.gear * thrust.factor));
  }
  PushInTopGear(thrust);
  PushUphill(thrust);
  if (_aiSpeedBoost > 0 && speed < driveTuning.rivalPushMaxSpeedRatio * TopSpeed())
    Push(thrust, thrust.direction * (_aiSpeedBoost * (1 - drift) * driveTuning.rivalPush));
  RecoverStraightLineSpeed(thrust.point, weight, thrust.gear * thrust.drive, step);
  ApplyBoostForce(thrust.point, thrust.direction, weight, step);
}

void DriftHandling::Push(const Thrust& thrust, Vector3 acceleration) {
  carRB->AddForceAtPosition(acceleration * carRB->Mass(), thrust.point);
}

// Lets the car exceed its top speed while it hardly drifts.
void DriftHandling::PushInTopGear(const Thrust& thrust) {
  if (_rbVelMag >= TopSpeed() + _topGearLevel * _topGearPower || _driftP >= driveTuning.topGearMaxDrift) return;
  Push(thrust,
      thrust.direction *
          ((IsPlayer() ? 1 : driveTuning.topGearFactorOfRival) * _topGearLevel * _topGearPower *
              (thrust.drive + driveTuning.topGearThrust) * thrust.weight * thrust.gear * thrust.factor * (1 - _driftP) *
              (1 - _driftP)));
}

// Makes up for some of the speed that a hill costs.
void DriftHandling::PushUphill(const Thrust& thrust) {
  const float speed = _rbVelMag, speedRatio = _currentSpeedRatio, uphill = _TransformForward.y;
  if (_numContactWheels != 4 || uphill <= 0 || speed >= TopSpeed() || speed >= _straightLineSpeed + 1) return;
  const float climb = driveTuning.climb * (_carType == eCarType::Muscle ? driveTuning.climbOfMuscle : 1);
  Push(thrust,
      (thrust.direction + Vector3(0, driveTuning.climbLift, 0)) *
          (climb * AccelerationPower() * Clamp01(thrust.drive) * thrust.weight * uphill * thrust.gear * (1 - speedRatio) *
              ((1 - speedRatio) * driveTuning.climbWhenSlow + driveTuning.climbBase)));
  const float slowness = 1 - Clamp01(speedRatio / driveTuning.hillStartMaxSpeedRatio);
  Push(thrust, thrust.direction * (driveTuning.hillStart * uphill * slowness * slowness * driveTuning.hillStart2 * thrust.factor));
}

// Gives muscle cars a faster start, in which the nose lifts.
void DriftHandling::ApplyMuscleLaunch(float& drive, float& gear, float step) {
  const float drift = _driftP, speedRatio = _currentSpeedRatio, slowness = 1 - Clamp01(_rbVelMag / driveTuning.commonTopSpeed);
  _muscleAccelBonusBuffer =
      drift < driveTuning.launchMaxDrift ? Clamp01(_muscleAccelBonusBuffer + driveTuning.launchBuildUp * step) : 0;
  float straightness = (1 - drift) * (1 - drift);
  straightness += _handling_statP * (1 - straightness) * driveTuning.launchRetainedByHandling;
  if (speedRatio < .5f) gear += (1 - 2 * speedRatio) * (1 - 2 * speedRatio) * (1 - gear) * driveTuning.launch;
  drive += straightness * slowness * slowness *
      (driveTuning.launchPerAcceleration * _accel_statP + driveTuning.launchBase - drive) * driveTuning.launch;
  if (!IsPlayer()) return;
  const float noseForce =
      Clamp(_muscleAccelBonusBuffer * drive * driveTuning.noseForce * (1 - drift) * (1 - drift), 0, driveTuning.maxNoseForce) *
      driveTuning.noseLift * (1 - Clamp01(2 * std::abs(_TransformForward.y))) * driveTuning.noseForce2 * Clamp01(_tiltBuffer);
  const float mass = carRB->Mass();
  carRB->AddForceAtPosition(_TransformUp * (mass * noseForce), _TransformPosition + _TransformForward * driveTuning.noseLeverArm);
  carRB->AddForceAtPosition(_TransformUp * (-mass * noseForce * driveTuning.tailForceRatio),
      _TransformPosition - _TransformForward * driveTuning.noseLeverArm);
}

// Speed in m/s that a drift costs for good.
static float LostForGood(eCarType type) {
  switch (type) {
    case eCarType::Classic: return recoveryTuning.lossOfClassic;
    case eCarType::Muscle: return recoveryTuning.lossOfMuscle;
    default: return recoveryTuning.loss;
  }
}

// Returns most of the speed that a drift has cost.
void DriftHandling::RecoverStraightLineSpeed(Vector3 point, float weight, float drive, float step) {
  const float handling = _handling_statP, drift = _driftP, speedRatio = _currentSpeedRatio, airGrip = _airBourneFrictionState;
  float loss = LostForGood(_carType) - recoveryTuning.lossSavedByHandling * (handling + handling * (1 - handling));
  if (_carType == eCarType::Sport) {
    if (_straightLineSpeed < TopSpeed())
      _straightLineSpeed += recoveryTuning.sportGain * handling * Timers::GameFixedDP() * drift * (1 - drift);
    loss *= recoveryTuning.lossFactorOfSport;
  } else if (_carType == eCarType::Hyper) loss *= recoveryTuning.lossFactorOfHyper;

  const Vector3 velocityDirection = VelocityNormal();
  if (Dot(velocityDirection, _TransformForward) <= recoveryTuning.minAlignment) return;
  const float deficit = Clamp(_straightLineSpeed - loss - _rbVelMag, 0, recoveryTuning.maxDeficit);
  const float slipAngle = std::abs(DzMath::getShortestAngleDiff(
      std::atan2(velocityDirection.z, velocityDirection.x), std::atan2(_TransformForward.z, _TransformForward.x)));
  const float excessSlip = Clamp01(slipAngle - DzMath::R22);
  const Vector3 direction = engine::Normalized(velocityDirection +
      (_TransformForward - velocityDirection) * ((1 - speedRatio) * recoveryTuning.towardsNose * recoveryTuning.towardsNose2));
  float push = (1 - excessSlip / DzMath::R22) * weight * airGrip * airGrip *
      (recoveryTuning.strength + recoveryTuning.strengthPerHandling * handling) * speedRatio *
      engine::Magnitude(_dragCompensationVec) * (recoveryTuning.factor + recoveryTuning.factorPerHandling * handling) * deficit *
      drive;
  push = std::min(push, deficit / step);  // limited to the missing speed, which would otherwise oscillate
  carRB->AddForceAtPosition(direction * (carRB->Mass() * push), point);
}

}  // namespace KovraEngine
