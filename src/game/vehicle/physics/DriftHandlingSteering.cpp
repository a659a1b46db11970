#include "core/DzMath.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/RoadKeeping.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static float Yaw(engine::Quaternion rotation) {  // radians
  const Vector3 forward = rotation * engine::Vector3Forward;
  return std::atan2(forward.x, forward.z);
}

void DriftHandling::ApplyPlayerSteering(float steerVal) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || IsWaitingForStart()) return;
  _clampedTurnAngle = steerVal;
  if (!linkHandlingToCamera || !race->Camera()) return;

  constexpr float cameraAlignment = .75f;  // additional steering for each radian between the camera's direction and the car's
  const float cameraYaw = Yaw(race->Camera()->NormalGameplayRotation());
  const float carYaw = Yaw(object->Transform()->Rotation());
  _clampedTurnAngle += cameraAlignment * DzMath::getShortestAngleDiff(cameraYaw, carYaw);  // can exceed full lock
}

// Rivals steer up to three times as much as they want to, except for small corrections, which would let them sway.
void DriftHandling::ApplyAISteering(float steerVal) {
  constexpr float additionalGain = 2;
  constexpr float smallSteer = .075f, gainRange = .2f;  // the gain begins at smallSteer and is complete after another gainRange
  const float gainWeight = Clamp01((std::abs(steerVal) - smallSteer) / gainRange);
  _clampedTurnAngle = Clamp((additionalGain * gainWeight + 1) * steerVal, -1, 1) * (1 - _driftP);
}

// Factor of the turn rate in slow motion. Some scripted sequences raise it, so that the player can still steer. Example: at a time
// scale of 0.2, a lowTimeScaleSteeringBoost of 0.1 raises it from 0.2 to 0.6.
float DriftHandling::SteeringTimeScale() {
  const float scale = engine::Clock::scale;
  const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if (!sequence || scale <= 0) return scale;
  const float boost = sequence->lowTimeScaleSteeringBoost / scale;
  return scale + (1 - scale) * boost;
}

// Returns true if the car has lost its speed at a wall and doesn't point along the road. Such a car is turned back automatically,
// whatever the driver does.
bool DriftHandling::IsStuckAtWall() const {
  constexpr float maxSpeed = 25;        // m/s
  constexpr float maxAlignment = .98f;  // cosine of the angle between car and road
  return _rbVelMag < maxSpeed && IsGrinding() && Dot(_TransformForward, _car->GetPlanarTrackForward()) < maxAlignment;
}

// Returns the turn rate in rad/s at full lock, apart from SteeringTimeScale. gain: factor of the turn rate at a standstill. The
// faster the car, the less the gain counts: with a gain of 2, a car turns at 1.5 times its usual rate at half its top speed.
float DriftHandling::FullLockTurnRate(float gain) const {
  constexpr float gainInSlowMotion = .25f, gainByHandling = .5f;  // additional shares in slow motion
  const float speedRatio = _currentSpeedRatio;
  const float slowMotion = 1 - engine::Clock::scale;
  const float slowMotionGain = 1 + gainInSlowMotion * slowMotion + gainByHandling * _handling_statP * slowMotion;
  return _steerSpeed * (speedRatio + (1 - speedRatio) * gain) * slowMotionGain;
}

// Returns the turn rate in rad/s at which the car should turn to the right.
float DriftHandling::TargetTurnRate() const {
  float steer = _clampedTurnAngle;
  float gain = tuning.SteerSpeedPowerCurve.Evaluate(_currentSpeedRatio);
  if (IsStuckAtWall()) {
    steer = Dot(_TransformRight, _car->GetPlanarTrackForward()) > 0 ? 1 : -1;
    gain = 1;  // the same rate at every speed
  }
  return SteeringTimeScale() * FullLockTurnRate(gain) * steer;
}

void DriftHandling::Steer(float step) {
  if (DidCrash()) return;
  const float targetRate = TargetTurnRate();

  // Collisions take away control over the car, which then returns within half a second.
  constexpr float controlRecovery = 2;  // per s
  _steerControl = Clamp01(_steerControl + controlRecovery * step);

  // The steering fades in the air, and returns within four steps after a jump.
  constexpr float changePerStep = .25f;
  constexpr float airControl = .1f;  // share of the control that drivers keep in the air
  Vector3 angularVelocity = carRB->AngularVelocity();
  if (_isTouchingGround) {
    _steeringMultiplier = Clamp01(_steeringMultiplier + changePerStep);
    angularVelocity.y += _steerControl * (targetRate * _steeringMultiplier - angularVelocity.y);
  } else {
    _steeringMultiplier = Clamp01(_steeringMultiplier - changePerStep);
    if (_car->CInput()->HasInput()) angularVelocity.y += _steerControl * (targetRate - angularVelocity.y) * airControl;
  }
  SetAngularVelocity(angularVelocity);

  _wheelsController->RotateWheels(*this, velocity(), carRB->AngularVelocity(), _rbVelMag, _currentSpeedRatio);
}

// Returns the rate in rad/s at which the tyres turn the velocity towards a wall. wallSide: 1 on the right, -1 on the left. The
// result is limited to the car's own turn rate, since only a collision can turn the velocity faster.
float DriftHandling::GripTurnRateIntoWall(float wallSide, float step) const {
  const float turnRate = wallSide * engine::Cross(_velDirectionCached, VelocityNormal()).y / step;
  return Clamp(turnRate, 0, std::abs(carRB->AngularVelocity().y));
}

// Steers the player along the roadside instead of into it. Heading and velocity turn together, so a drift stays as deep as it is.
// The assistance continues for a moment after the player stops steering, in case that came too late.
//   Example: the car turns right at 1 rad/s, towards the wall, and the assistance asks for 0.1 rad/s to the left. That overrides
//   two thirds of the steering, so the car turns right at only 0.33 - 0.1 = 0.23 rad/s.
void DriftHandling::SteerAlongRoadside(float step) {
  constexpr float maxTimeAfterSteering = 1;  // s
  constexpr float fullOverrideRate = .15f;   // rad/s of the assistance at which it overrides all steering into the wall
  _timeSinceSteering = _car->CInput()->HasInput() ? 0 : _timeSinceSteering + step;
  if (_timeSinceSteering > maxTimeAfterSteering || !_isTouchingGround || DidCrash()) return;
  const float assistRate = TurnToKeepOnRoad(*_car);
  if (assistRate == 0) return;

  const Vector3 angularVelocity = carRB->AngularVelocity();
  const float wallSide = -engine::Sign(assistRate);
  const bool turnsIntoWall = angularVelocity.y * wallSide > 0;
  const float overriddenShare = turnsIntoWall ? Clamp01(std::abs(assistRate) / fullOverrideRate) : 0;

  // The velocity: the assistance turns it away from the wall, and cancels the tyres' grip that turns it towards the wall. The tyres
  // may end a drift when the player stops steering.
  const bool isSteering = _timeSinceSteering == 0;
  const float cancelledRate = isSteering ? overriddenShare * GripTurnRateIntoWall(wallSide, step) : 0;
  const float velocityTurnRate = assistRate - wallSide * cancelledRate;
  AddVelocity(engine::Cross(engine::Vector3Up, velocity()) * (velocityTurnRate * step));

  // The heading: the assistance turns it away from the wall, and overrides some of the steering.
  SetAngularVelocity({angularVelocity.x, assistRate + angularVelocity.y * (1 - overriddenShare), angularVelocity.z});
}

}  // namespace KovraEngine
