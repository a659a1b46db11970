// The speed that a car regains after a drift.
#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Vector3;

namespace KovraEngine {

// Updates the speed that RecoverStraightLineSpeed restores. It is limited to the current speed only while driving straight.
// Otherwise, two seconds of drifting would cost half the speed.
void DriftHandling::UpdateStraightLineSpeed(float step) {
  constexpr float straightMaxDrift = .2f;  // largest drift that counts as driving straight
  constexpr float minStraightTime = 1;     // s for which the car has to drive straight before its speed counts
  if (_driftP < straightMaxDrift) {
    _straightLineSpeedIncreaseBuffer += step;
    if (_straightLineSpeedIncreaseBuffer > minStraightTime)
      _straightLineSpeed = std::max(_straightLineSpeed, _rbVelMag * (1 - _driftP / straightMaxDrift));
    _straightLineSpeed = std::min(_straightLineSpeed, _rbVelMag);
  } else _straightLineSpeedIncreaseBuffer = 0;

  constexpr float hardSteer = .9f;
  constexpr float hardSteerLoss = 5;  // m/s that are lost per s while steering harder
  if (std::abs(_clampedTurnAngle) > hardSteer && _straightLineSpeed > 0) _straightLineSpeed -= hardSteerLoss * step;
}

// Returns the speed in m/s that a car doesn't regain after a drift.
static float SpeedLostByDrift(eCarType type, float handling) {
  constexpr float maxLossSavedByHandling = 9.5f;
  const float savedShare = handling + handling * (1 - handling);  // rises quickly at first
  const float saved = maxLossSavedByHandling * savedShare;
  switch (type) {
    case eCarType::Classic: return 15 - saved;
    case eCarType::Muscle: return 12 - saved;
    case eCarType::Sport: return (10 - saved) * .25f;
    case eCarType::Hyper: return (10 - saved) * .6f;
    default: return 10 - saved;
  }
}

// Returns the direction of travel, turned by up to 9 % towards the nose if the car is slow.
static Vector3 RecoveryDirection(Vector3 travelDirection, Vector3 heading, float speedRatio) {
  constexpr float noseShare = .9f, noseShareFactor = .1f;  // multiplied separately, since races depend on the rounding
  const float noseWeight = (1 - speedRatio) * noseShare * noseShareFactor;
  return engine::Normalized(travelDirection + (heading - travelDirection) * noseWeight);
}

// Returns 1 up to a slip angle of 22.5 degrees, and 0 at 45 degrees. Beyond, the result is negative: a car that has nearly spun
// round is braked.
static float RecoveryAtSlip(Vector3 travelDirection, Vector3 heading) {
  const float slipAngle = std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(travelDirection), DzMath::Heading(heading)));
  return 1 - Clamp01(slipAngle - DzMath::R22) / DzMath::R22;
}

// Accelerates the car after a drift, so that it regains most of the speed that the drift has cost.
void DriftHandling::RecoverStraightLineSpeed(const Thrust& thrust, float step) {
  // Sport cars even gain speed by drifting.
  constexpr float sportGain = 2.1f;  // m/s per step of 1/50 s, times drift × (1 - drift), which is at most a quarter
  if (_carType == eCarType::Sport && _straightLineSpeed < TopSpeed())
    _straightLineSpeed += sportGain * _handling_statP * Timers::GameFixedDP() * _driftP * (1 - _driftP);

  constexpr float minAlignment = -.25f;  // cosine of the angle between heading and velocity
  const Vector3 travelDirection = VelocityNormal();
  const bool movesBackwards = Dot(travelDirection, _TransformForward) <= minAlignment;
  if (movesBackwards) return;

  constexpr float maxDeficit = 1.5f;  // m/s; a larger deficit has no additional effect
  const float targetSpeed = _straightLineSpeed - SpeedLostByDrift(_carType, _handling_statP);
  const float deficit = Clamp(targetSpeed - _rbVelMag, 0, maxDeficit);

  const float airGrip = _airBourneFrictionState;
  const float grip = RecoveryAtSlip(travelDirection, _TransformForward) * thrust.weight * airGrip * airGrip;
  const float strength = 2 + .6f * _handling_statP;          // m/s² for each m/s of the deficit
  const float returnedShare = .25f + .1f * _handling_statP;  // of what the drift has cost, see AddDriftCost
  const float driftCost = engine::Magnitude(_dragCompensationVec);
  const float push =
      grip * strength * _currentSpeedRatio * driftCost * returnedShare * deficit * (thrust.gear * thrust.drive);  // m/s²
  const float maxPush = deficit / step;  // makes up for the whole deficit in one step; with more, the speed would oscillate
  const Vector3 direction = RecoveryDirection(travelDirection, _TransformForward, _currentSpeedRatio);
  carRB->AddForceAtPosition(direction * (carRB->Mass() * std::min(push, maxPush)), thrust.point);
}

}  // namespace KovraEngine
