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

// Applies the forces that drive the car forwards. point: between the rear wheels that touch the ground; weight: 0.5 for each.
void DriftHandling::ApplyWheelTorque(Vector3 point, float weight, float step) {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  if (_manualBrakeBuffer > 0 || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  const bool isBeforeEndOfRoad = IsPlayer() || !_car->Navigator() || _car->Navigator()->HasAtleastThreeNodesAhead();
  if (!isBeforeEndOfRoad) return SetVelocity(engine::Vector3Zero);  // a rival waits until more road is built

  Thrust thrust = ThrustAt(point, weight);
  if (_carType == eCarType::Muscle) ApplyMuscleLaunch(thrust, step);
  if (_rbVelMag < TopSpeed()) {
    if (_gearSpeedRaw > driveTuning.fullGear)
      thrust.drive = Clamp(thrust.drive, driveTuning.minThrustPerAcceleration * _accel_statP, 1);
    Push(thrust, thrust.direction * thrust.Reduce(AccelerationPower()));
  }
  PushInTopGear(thrust);
  PushUphill(thrust);
  if (_aiSpeedBoost > 0 && _rbVelMag < driveTuning.rivalPushMaxSpeedRatio * TopSpeed())
    Push(thrust, thrust.direction * (_aiSpeedBoost * (1 - _driftP) * driveTuning.rivalPush));
  RecoverStraightLineSpeed(thrust, step);
  ApplyBoostForce(thrust.point, thrust.direction, weight, step);
}

DriftHandling::Thrust DriftHandling::ThrustAt(Vector3 point, float weight) const {
  Thrust thrust{.point = AtCentreOfMassHeight(point), .direction = _TransformForward, .weight = weight};
  const float uphill = _TransformForward.y;
  if (uphill > 0) thrust.direction.y = Clamp(driveTuning.uphillLift * uphill, 0, driveTuning.maxUphillLift);

  const float speedRatio = _currentSpeedRatio, commonSpeedRatio = Clamp01(_rbVelMag / driveTuning.commonTopSpeed);
  thrust.drive = tuning.rbAccelCurve.Evaluate(speedRatio + (commonSpeedRatio - speedRatio) * driveTuning.commonSpeedWeight);
  thrust.gear = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);

  const float driftLoss = driveTuning.driftLoss * _driftP;
  const float savedByHandling = driveTuning.driftLossSavedByHandling * _handling_statP * driveTuning.driftLoss * _driftP;
  thrust.factor = (1 - driftLoss + savedByHandling) * (1 - driveTuning.steerLoss * std::abs(_clampedTurnAngle));
  return thrust;
}

// acceleration: m/s²
void DriftHandling::Push(const Thrust& thrust, Vector3 acceleration) {
  carRB->AddForceAtPosition(acceleration * carRB->Mass(), thrust.point);
}

// Lets the car exceed its top speed while it hardly drifts.
void DriftHandling::PushInTopGear(Thrust thrust) {
  const float maxSpeed = TopSpeed() + _topGearLevel * _topGearPower, straightness = 1 - _driftP;
  if (_rbVelMag >= maxSpeed || _driftP >= driveTuning.topGearMaxDrift) return;
  thrust.drive += driveTuning.topGearThrust;
  const float driverFactor = IsPlayer() ? 1 : driveTuning.topGearFactorOfRival;
  const float acceleration = thrust.Reduce(driverFactor * _topGearLevel * _topGearPower);
  Push(thrust, thrust.direction * (acceleration * straightness * straightness));
}

// ---- hills

// Makes up for some of the speed that a hill costs.
void DriftHandling::PushUphill(const Thrust& thrust) {
  const float uphill = _TransformForward.y, slowness = 1 - _currentSpeedRatio;
  if (_numContactWheels != 4 || uphill <= 0 || _rbVelMag >= std::min(TopSpeed(), _straightLineSpeed + 1)) return;
  const float climb = driveTuning.climb * (_carType == eCarType::Muscle ? driveTuning.climbOfMuscle : 1);
  const float acceleration = climb * AccelerationPower() * Clamp01(thrust.drive) * thrust.weight * uphill * thrust.gear * slowness *
      (slowness * driveTuning.climbWhenSlow + driveTuning.climbBase);
  Push(thrust, (thrust.direction + Vector3(0, driveTuning.climbLift, 0)) * acceleration);
  StartOnSlope(thrust);
}

// Gives an additional push to cars that are nearly at a standstill on a slope.
void DriftHandling::StartOnSlope(const Thrust& thrust) {
  const float steepness = driveTuning.hillStartPerSlope * _TransformForward.y;  // 1 at 24 degrees
  const float nearStandstill = 1 - Clamp01(_currentSpeedRatio / driveTuning.hillStartMaxSpeedRatio);
  const float acceleration = steepness * nearStandstill * nearStandstill * driveTuning.hillStart * thrust.factor;
  Push(thrust, thrust.direction * acceleration);
}

// ---- start of muscle cars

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
  const float straightness = 1 - _driftP;
  const float levelness = 1 - Clamp01(2 * std::abs(_TransformForward.y));  // 0 on slopes of 30 degrees or more
  const float fullForce =
      Clamp(_muscleAccelBonusBuffer * drive * driveTuning.noseForce * straightness * straightness, 0, driveTuning.maxNoseForce);
  const float noseForce = fullForce * driveTuning.noseLift * levelness * driveTuning.noseForceWhenLevel * Clamp01(_tiltBuffer);
  const float mass = carRB->Mass();
  const Vector3 lever = _TransformForward * driveTuning.noseLeverArm;
  carRB->AddForceAtPosition(_TransformUp * (mass * noseForce), _TransformPosition + lever);
  carRB->AddForceAtPosition(_TransformUp * (-mass * noseForce * driveTuning.tailForceRatio), _TransformPosition - lever);
}

// ---- regaining speed after a drift

// Returns the speed in m/s that a car doesn't regain after a drift. Good handling reduces this loss.
float DriftHandling::SpeedLostByDrift() const {
  float loss = recoveryTuning.loss;
  if (_carType == eCarType::Classic) loss = recoveryTuning.lossOfClassic;
  else if (_carType == eCarType::Muscle) loss = recoveryTuning.lossOfMuscle;
  const float handling = _handling_statP, savedShare = handling + handling * (1 - handling);  // rises quickly at first
  loss -= recoveryTuning.lossSavedByHandling * savedShare;
  if (_carType == eCarType::Sport) return loss * recoveryTuning.lossFactorOfSport;
  return _carType == eCarType::Hyper ? loss * recoveryTuning.lossFactorOfHyper : loss;
}

// Accelerates the car after a drift, so that it regains most of the speed that the drift has cost.
void DriftHandling::RecoverStraightLineSpeed(const Thrust& thrust, float step) {
  const float handling = _handling_statP, speedRatio = _currentSpeedRatio, airGrip = _airBourneFrictionState;
  if (_carType == eCarType::Sport && _straightLineSpeed < TopSpeed())  // sport cars even gain speed by drifting
    _straightLineSpeed += recoveryTuning.sportGain * handling * Timers::GameFixedDP() * _driftP * (1 - _driftP);
  const Vector3 velocityDirection = VelocityNormal();
  if (Dot(velocityDirection, _TransformForward) <= recoveryTuning.minAlignment) return;
  const float deficit = Clamp(_straightLineSpeed - SpeedLostByDrift() - _rbVelMag, 0, recoveryTuning.maxDeficit);  // m/s

  const float slipAngle =
      std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(velocityDirection), DzMath::Heading(_TransformForward)));
  const float slipFactor = 1 - Clamp01(slipAngle - DzMath::R22) / DzMath::R22;  // 1 up to 22.5 degrees, 0 from 45
  const float noseWeight = (1 - speedRatio) * recoveryTuning.towardsNose;
  const Vector3 direction = engine::Normalized(velocityDirection + (_TransformForward - velocityDirection) * noseWeight);

  const float strength = recoveryTuning.strength + recoveryTuning.strengthPerHandling * handling;
  const float returnedShare = recoveryTuning.returnedShare + recoveryTuning.returnedSharePerHandling * handling;
  float push = slipFactor * thrust.weight * airGrip * airGrip * strength * speedRatio * engine::Magnitude(_dragCompensationVec) *
      returnedShare * deficit * (thrust.gear * thrust.drive);
  push = std::min(push, deficit / step);  // limited to the missing speed, which would otherwise oscillate
  carRB->AddForceAtPosition(direction * (carRB->Mass() * push), thrust.point);
}

}  // namespace KovraEngine
