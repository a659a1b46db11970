#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Vector3;

namespace KovraEngine {

static constexpr DriveTuning driveTuning;
static constexpr RecoveryTuning recoveryTuning;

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
  if (_carType == eCarType::Muscle) ApplyMuscleLaunch(thrust, step);
  const float savedByHandling = driveTuning.driftLossSavedByHandling * _handling_statP * driveTuning.driftLoss * drift;
  const float driftFactor = (1 - driveTuning.driftLoss * drift) + savedByHandling;
  thrust.factor = driftFactor * (1 - driveTuning.steerLoss * std::abs(_clampedTurnAngle));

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
  const float maxSpeed = TopSpeed() + _topGearLevel * _topGearPower, straightness = 1 - _driftP;
  if (_rbVelMag >= maxSpeed || _driftP >= driveTuning.topGearMaxDrift) return;
  const float driverFactor = IsPlayer() ? 1 : driveTuning.topGearFactorOfRival, drive = thrust.drive + driveTuning.topGearThrust;
  const float acceleration = driverFactor * _topGearLevel * _topGearPower * drive * thrust.weight * thrust.gear * thrust.factor *
      straightness * straightness;
  Push(thrust, thrust.direction * acceleration);
}

// Makes up for some of the speed that a hill costs.
void DriftHandling::PushUphill(const Thrust& thrust) {
  const float speed = _rbVelMag, speedRatio = _currentSpeedRatio, uphill = _TransformForward.y;
  if (_numContactWheels != 4 || uphill <= 0 || speed >= TopSpeed() || speed >= _straightLineSpeed + 1) return;
  const float slowness = 1 - speedRatio;
  const float climb = driveTuning.climb * (_carType == eCarType::Muscle ? driveTuning.climbOfMuscle : 1);
  const float acceleration = climb * AccelerationPower() * Clamp01(thrust.drive) * thrust.weight * uphill * thrust.gear * slowness *
      (slowness * driveTuning.climbWhenSlow + driveTuning.climbBase);
  Push(thrust, (thrust.direction + Vector3(0, driveTuning.climbLift, 0)) * acceleration);

  // Gets cars going that start or stop on a slope.
  const float nearStandstill = 1 - Clamp01(speedRatio / driveTuning.hillStartMaxSpeedRatio);
  Push(thrust,
      thrust.direction *
          (driveTuning.hillStart * uphill * nearStandstill * nearStandstill * driveTuning.hillStart2 * thrust.factor));
}

// Gives muscle cars a faster start, in which the nose lifts.
void DriftHandling::ApplyMuscleLaunch(Thrust& thrust, float step) {
  const float drift = _driftP, speedRatio = _currentSpeedRatio, slowness = 1 - Clamp01(_rbVelMag / driveTuning.commonTopSpeed);
  _muscleAccelBonusBuffer =
      drift < driveTuning.launchMaxDrift ? Clamp01(_muscleAccelBonusBuffer + driveTuning.launchBuildUp * step) : 0;
  if (speedRatio < .5f) thrust.gear += (1 - 2 * speedRatio) * (1 - 2 * speedRatio) * (1 - thrust.gear) * driveTuning.launch;

  float straightness = (1 - drift) * (1 - drift);
  straightness += _handling_statP * (1 - straightness) * driveTuning.launchRetainedByHandling;
  const float launchDrive = driveTuning.launchPerAcceleration * _accel_statP + driveTuning.launchBase;
  thrust.drive += straightness * slowness * slowness * (launchDrive - thrust.drive) * driveTuning.launch;
  if (IsPlayer()) LiftNose(thrust.drive);
}

void DriftHandling::LiftNose(float drive) {
  const float straightness = 1 - _driftP, levelness = 1 - Clamp01(2 * std::abs(_TransformForward.y));
  const float noseForce =
      Clamp(_muscleAccelBonusBuffer * drive * driveTuning.noseForce * straightness * straightness, 0, driveTuning.maxNoseForce) *
      driveTuning.noseLift * levelness * driveTuning.noseForce2 * Clamp01(_tiltBuffer);
  const float mass = carRB->Mass();
  const Vector3 lever = _TransformForward * driveTuning.noseLeverArm;
  carRB->AddForceAtPosition(_TransformUp * (mass * noseForce), _TransformPosition + lever);
  carRB->AddForceAtPosition(_TransformUp * (-mass * noseForce * driveTuning.tailForceRatio), _TransformPosition - lever);
}

// ---- regaining speed after a drift

// Speed in m/s that a drift costs for good.
static float LostForGood(eCarType type) {
  switch (type) {
    case eCarType::Classic: return recoveryTuning.lossOfClassic;
    case eCarType::Muscle: return recoveryTuning.lossOfMuscle;
    default: return recoveryTuning.loss;
  }
}

// Returns most of the speed that a drift has cost. Sport cars even gain some by drifting.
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
  const float slipFactor = 1 - Clamp01(slipAngle - DzMath::R22) / DzMath::R22;
  const float noseWeight = (1 - speedRatio) * recoveryTuning.towardsNose * recoveryTuning.towardsNose2;
  const Vector3 direction = engine::Normalized(velocityDirection + (_TransformForward - velocityDirection) * noseWeight);
  const float strength = recoveryTuning.strength + recoveryTuning.strengthPerHandling * handling;
  const float factor = recoveryTuning.factor + recoveryTuning.factorPerHandling * handling;
  float push = slipFactor * weight * airGrip * airGrip * strength * speedRatio * engine::Magnitude(_dragCompensationVec) * factor *
      deficit * drive;
  push = std::min(push, deficit / step);  // limited to the missing speed, which would otherwise oscillate
  carRB->AddForceAtPosition(direction * (carRB->Mass() * push), point);
}

}  // namespace KovraEngine
