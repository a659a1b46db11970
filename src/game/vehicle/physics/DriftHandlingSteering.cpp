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
  if (!race || race->EngineState() == ENGINESTATE::loading || race->EngineState() == ENGINESTATE::raceIntro) return;
  _clampedTurnAngle = steerVal;
  if (!linkHandlingToCamera || !race->Camera()) return;
  const float cameraYaw = Yaw(race->Camera()->NormalGameplayRotation()), carYaw = Yaw(object->Transform()->Rotation());
  constexpr float cameraAlignment = .75f;  // additional steering for each radian between the camera's direction and the car's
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
float DriftHandling::SteeringTimeScale() const {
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

// Turn rate in rad/s at full lock, to be multiplied by SteeringTimeScale. SteerSpeedPowerCurve has less influence the faster the
// car is: with a gain of 2, a car turns at 1.5 times its usual rate at half its top speed.
float DriftHandling::FullLockTurnRate(bool isTurningOffWall) const {
  constexpr float gainInSlowMotion = .25f, gainByHandling = .5f;  // additional shares in slow motion
  const float speedRatio = _currentSpeedRatio, slowMotion = 1 - engine::Clock::scale;
  const float gain = isTurningOffWall ? 1 : tuning.SteerSpeedPowerCurve.Evaluate(speedRatio);  // 1: the same rate at every speed
  const float slowMotionGain = 1 + gainInSlowMotion * slowMotion + gainByHandling * _handling_statP * slowMotion;
  return _steerSpeed * (speedRatio + (1 - speedRatio) * gain) * slowMotionGain;
}

void DriftHandling::Steer(float step) {
  if (DidCrash()) return;
  const bool isTurningOffWall = IsStuckAtWall();
  float steer = _clampedTurnAngle;
  if (isTurningOffWall) steer = Dot(_TransformRight, _car->GetPlanarTrackForward()) > 0 ? 1 : -1;
  const float targetRate = SteeringTimeScale() * FullLockTurnRate(isTurningOffWall) * steer;  // rad/s

  // _steerControl is what collisions have left of the control over the car.
  constexpr float controlRecovery = 2;  // per s
  _steerControl = Clamp01(_steerControl + controlRecovery * step);

  // _steeringMultiplier fades in the air, so that the steering returns gradually, within four steps, after a jump.
  constexpr float changePerStep = .25f;
  constexpr float airControl = .1f;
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
  const Vector3 currentVelocity = velocity(), angularVelocity = carRB->AngularVelocity();
  const float wallSide = -engine::Sign(assistRate);
  const bool turnsIntoWall = angularVelocity.y * wallSide > 0;
  const float overriddenShare = turnsIntoWall ? Clamp01(std::abs(assistRate) / fullOverrideRate) : 0;

  // The velocity: the assistance turns it away from the wall, and cancels the tyres' grip that turns it towards the wall. The tyres
  // may end a drift when the player stops steering.
  const bool isSteering = _timeSinceSteering == 0;
  const float cancelledRate = isSteering ? overriddenShare * GripTurnRateIntoWall(wallSide, step) : 0;
  AddVelocity(engine::Cross(engine::Vector3Up, currentVelocity) * ((assistRate - wallSide * cancelledRate) * step));

  // The heading
  SetAngularVelocity({angularVelocity.x, assistRate + angularVelocity.y * (1 - overriddenShare), angularVelocity.z});
}

}  // namespace KovraEngine
