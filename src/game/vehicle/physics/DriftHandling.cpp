#include "game/vehicle/physics/DriftHandling.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/ForceTuning.h"
#include "game/vehicle/physics/RoadKeeping.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

REGISTER(DriftHandling);

static constexpr GearTuning gearTuning;
static constexpr SteerTuning steerTuning;
engine::Static<int> DriftHandling::TotalCars;

DriftHandling::DriftHandling()
    : wheelLayerMask(LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar) {}

void DriftHandling::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(tuning);
  FIELD(wheelLayerMask);
  FIELD(pMaterial);
  FIELD(crashedPhysicsMaterial);
}

void DriftHandling::AtCreation() {
  _car = object->Get<DriftCar>();
  CurrentFrameOffset = TotalCars++;
}

bool DriftHandling::IsPlayer() const { return _car->IsPlayer; }
bool DriftHandling::DidCrash() const { return _car->DidCrash; }
bool DriftHandling::NavigatorHasControl() const { return _car->Navigator() && _car->Navigator()->HasControl(); }
bool DriftHandling::IsGrinding() const { return collisionResolver && collisionResolver->GrindTime() > .9f; }

// ---- set-up

void DriftHandling::SetupHandling(Ref<Vehicles::Vehicle> vehicle) {
  _hints.Begin();
  for (auto& wheel : _wheelData) wheel.Reset();
  if (!hollywoodJumpFwdLookTarget) hollywoodJumpFwdLookTarget = engine::SceneObject::Create("forwrdTLocator", object);

  for (Ref<engine::RigidBody> body : vehicle->object->All<engine::RigidBody>(engine::Scope::Descendants, engine::Inactive::Include))
    body->Destroy();
  for (Ref<engine::Collider> collider :
      vehicle->object->All<engine::Collider>(engine::Scope::Descendants, engine::Inactive::Include)) {
    collider->SetMaterial(pMaterial);
    if (collider->object != vehicle->TransformCollider->object) collider->SetEnabled(false);
  }
  InitRigidBody();
  carRB->SetMass(vehicle->CarData->mass);
  centerOfMassOffset = vehicle->CarData->centerOfMass;
  UpdateCenterOfMass();

  if (Ref<LevelController> level = GameEngine::Instance()->Level()) {
    carRB->SetVelocity(level->initialVelocity);
    _gearSpeedRaw = level->initialGearSpeed;
  }
  ResetCachedVelocity();
  const Vector3 colliderPosition = vehicle->TransformCollider->LocalPosition();
  vehicle->TransformCollider->SetLocalPosition(
      {colliderPosition.x, vehicle->Data.wheelRadius - vehicle->Data.bodyOffsetYGame, colliderPosition.z});
  SetupWheels(*vehicle);
  _didSetupVehicle = true;
  ReloadBodyDynamicsSettings();
}

void DriftHandling::InitRigidBody() {
  carRB = object->Get<engine::RigidBody>();
  if (!carRB) carRB = object->Add<engine::RigidBody>();
  _carForces = {};
  const bool isReplay = _car->IsReplayMode();
  carRB->SetInterpolated(!isReplay);
  carRB->SetContinuous(false);
  carRB->SetFrozen(isReplay);
  carRB->SetDetectCollisions(!isReplay);
  carRB->SetKinematic(isReplay);
  carRB->SetUseGravity(!isReplay);
}

// The sheet's offset is relative to the car's origin, but its height is relative to the centre of the hull. If all of it were
// relative to the hull, the centre of mass would lie just in front of the rear axle and the car would do wheelies.
void DriftHandling::UpdateCenterOfMass() {
  if (!carRB) return;
  carRB->ResetCenterOfMass();
  carRB->SetCenterOfMass({centerOfMassOffset.x, carRB->CenterOfMass().y + centerOfMassOffset.y, centerOfMassOffset.z});
}

void DriftHandling::Reset(float speedRatio) {
  if (collisionResolver) collisionResolver->Reset();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera() && race->Camera()->cameraSubject == _car) race->Camera()->ResetBoostOutTimer(_boost.IsMaximum());
  _boost.Stop();
  BoostFXStop();
  _topGearLevel = _gearSpeedRaw = 0;
  ReloadBodyDynamicsSettings();
  _carBodyPitch = 0;
  SetSpeed(speedRatio * .25f);
  SetAngularVelocity(engine::Vector3Zero);
  _lastPosition = engine::Vector3Zero;
  _timeInAir = 0;
  CurrentFrameOffset = 0;
}

void DriftHandling::SnapToGround(float castDist) {
  Transform& transform = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::RaycastDown(
      transform.Position() + engine::Vector3Up * 2.f, castDist, LayerMasks::EngineWall | LayerMasks::EngineGround);
  if (!hit) return;
  transform.SetPosition(hit.point);
  _TransformPosition = hit.point;
  _isTouchingGround = true;
}

// ---- velocities

void DriftHandling::SetVelocity(Vector3 to) {
  if (carRB && engine::IsFinite(to)) carRB->SetVelocity(to);
}
void DriftHandling::SetAngularVelocity(Vector3 to) {
  if (carRB && engine::IsFinite(to)) carRB->SetAngularVelocity(to);
}
void DriftHandling::AddVelocity(Vector3 v) {
  if (carRB && engine::IsFinite(v)) carRB->SetVelocity(carRB->Velocity() + v);
}
void DriftHandling::LerpVelocity(Vector3 to, float t) { AddVelocity((to - velocity()) * t); }
void DriftHandling::LerpAngularVelocity(Vector3 to, float t) {
  if (carRB) SetAngularVelocity(carRB->AngularVelocity() + (to - carRB->AngularVelocity()) * t);
}
void DriftHandling::SetSpeed(float speedRatio) { SetVelocity(object->Transform()->Forward() * (TopSpeed() * speedRatio)); }
void DriftHandling::SetSpeedPlanar(float speedRatio) {
  const Vector3 targetVelocity = object->Transform()->Forward() * (TopSpeed() * speedRatio);
  SetVelocity({targetVelocity.x, velocity().y, targetVelocity.z});
}

// ---- physics step

void DriftHandling::EachStep() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!_didSetupVehicle || !_car || !race || race->EngineState() == ENGINESTATE::paused) return;
  if (_car->IsReplayMode()) {
    Vector3 replayVelocity = _car->GhostDriver()->ReplaySystem()->GetPlaybackAverageVelocity();
    replayVelocity.y = 0;
    const float speed = engine::Magnitude(replayVelocity);
    return _wheelsController->RotateWheels(*this, replayVelocity, engine::Vector3Zero, speed, Clamp01(speed / TopSpeed()));
  }
  const float step = engine::Clock::delta;
  CacheAxes();
  if (_knockFrictionLoss > 0) _knockFrictionLoss = std::max(_knockFrictionLoss - .33f * step, 0.f);
  UpdateDrag();
  RespawnIfUpsideDown(step);
  UpdateStatMeterDrift(step);
  UpdateDrift(step);
  UpdateStraightLineSpeed(step);
  UpdateGears(step);

  _dragCompensationVec = engine::Vector3Zero;
  ++CurrentFrameOffset;
  // Reusing the grip of the last step saves time. Wrecks turn too fast for that: the force that has just stopped them would push
  // them back. Tankers have more grip than other cars, and would start to swing at high speed.
  const bool reusesGrip = !IsPlayer() && !DidCrash() && !isBigVehicle && CurrentFrameOffset % 2 == 0;
  if (!reusesGrip)
    for (CarForces& forces : _carForces) forces.Clear();
  UpdateWheelContacts(step, reusesGrip);
  ApplyDriveForces(step);
  ApplySprings();
  Steer(step);
  if (IsPlayer()) SteerAlongRoadside(step);
  _wasTouchingGround = _isTouchingGround;
  UpdateBodyDynamics(step);
  ResetCachedAngularVelocity();
  ResetCachedVelocity();
  _velDirectionCached = VelocityNormal();
}

void DriftHandling::CacheAxes() {
  const Transform& transform = *object->Transform();
  _TransformUp = transform.Up();
  _TransformForward = transform.Forward();
  _TransformRight = transform.Right();
  _TransformPosition = transform.Position();
}

void DriftHandling::UpdateDrag() {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool isBeforeStart = state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro;
  carRB->SetDrag(isBeforeStart ? 10 : 0);
  if (isBeforeStart || !DidCrash()) carRB->SetAngularDrag(isBeforeStart ? 10 : 0);
}

void DriftHandling::RespawnIfUpsideDown(float step) {
  if (DidCrash()) return;
  if (_TransformUp.y >= 0) {
    _upsideDownBuffer = 0;
    return;
  }
  if (IsPlayer() || _car->DistanceToPlayer() > 60) _upsideDownBuffer += step;
  const float maxTimeUpsideDown = IsPlayer() ? 4 : 6;  // s
  if (_upsideDownBuffer <= maxTimeUpsideDown) return;
  _upsideDownBuffer = 0;
  _car->Respawn({.enableCameraSequence = true});
}

static float Heading(Vector3 direction) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, direction); }

void DriftHandling::UpdateDrift(float) {
  const Vector3 v = velocity();
  _lastDriftP = _driftP;
  _rbVelMag = std::hypot(v.x, v.z);
  _currentSpeedRatio = Clamp01(_rbVelMag / TopSpeed());
  _driftP = Clamp01(std::abs(DzMath::getShortestAngleDiff(Heading(_TransformForward), Heading(v))) / DzMath::R45);
  // A slow car that turns isn't drifting.
  if (_rbVelMag < 1) _driftP = 0;
  else if (_rbVelMag < 15) _driftP *= _rbVelMag / 15;
}

// Updates the speed that the car regains after a drift. It is limited to the current speed only while driving straight. Otherwise,
// two seconds of drifting would cost half the speed.
void DriftHandling::UpdateStraightLineSpeed(float step) {
  constexpr RecoveryTuning recovery;
  if (_driftP < recovery.straightMaxDrift) {
    _straightLineSpeedIncreaseBuffer += step;
    if (_straightLineSpeedIncreaseBuffer > recovery.minStraightTime)
      _straightLineSpeed = std::max(_straightLineSpeed, _rbVelMag * (1 - _driftP / recovery.straightMaxDrift));
    _straightLineSpeed = std::min(_straightLineSpeed, _rbVelMag);
  } else _straightLineSpeedIncreaseBuffer = 0;
  if (std::abs(_clampedTurnAngle) > recovery.hardSteer && _straightLineSpeed > 0)
    _straightLineSpeed -= recovery.hardSteerLoss * step;
}

void DriftHandling::UpdateGears(float step) {
  const float baseLimit = IsLight() ? gearTuning.maxDriftOfLight : gearTuning.maxDrift,
              maxDrift = _handling_statP * baseLimit + baseLimit;
  float buildUpTime = gearTuning.buildUpTime;
  if (IsLight()) buildUpTime = gearTuning.buildUpTimeOfLight;
  else if (IsHeavy()) buildUpTime = gearTuning.buildUpTimeOfHeavy;
  if (_driftP < maxDrift)
    _gearSpeedRaw += (gearTuning.gainPerAcceleration * _accel_statP + (1 - _driftP / maxDrift) / buildUpTime) * step;
  _gearSpeedRaw = std::min(_gearSpeedRaw, _currentSpeedRatio * _currentSpeedRatio);
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) _gearSpeedRaw = 0;
  _gearSpeedRaw = Clamp(_gearSpeedRaw, .1f, 1);

  if (_gearSpeedRaw > _topGearThreshold)
    _topGearLevel += step / _topGearPeakTime * (gearTuning.topGearRatePerAcceleration * _accel_statP + 1) * gearTuning.topGearRate *
        (_gearSpeedRaw - gearTuning.topGearStart);
  else _topGearLevel -= step / gearTuning.topGearFadeTime;
  // The drift limit isn't scaled by the step: with short steps, the level rises even while the car drifts beyond that limit.
  // Players are used to it.
  float driftLimit = gearTuning.topGearMaxDrift;
  if (IsHeavy()) driftLimit = gearTuning.topGearMaxDriftOfHeavy;
  else if (IsLight()) driftLimit = gearTuning.topGearMaxDriftOfLight;
  if (_driftP > driftLimit) _topGearLevel = std::max(_topGearLevel - (2 * step * _driftP - driftLimit), 0.f);
  _topGearLevel = Clamp01(std::min(_topGearLevel, _currentSpeedRatio));
}

// ---- steering

void DriftHandling::ApplyPlayerSteering(float steerVal) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() == ENGINESTATE::loading || race->EngineState() == ENGINESTATE::raceIntro) return;
  _clampedTurnAngle = steerVal;
  if (!linkHandlingToCamera || !race->Camera()) return;
  auto yaw = [](engine::Quaternion rotation) {
    const Vector3 forward = rotation * engine::Vector3Forward;
    return std::atan2(forward.x, forward.z);
  };
  _clampedTurnAngle += steerTuning.cameraAlignment *
      DzMath::getShortestAngleDiff(yaw(race->Camera()->NormalGameplayRotation()), yaw(object->Transform()->Rotation()));
}

void DriftHandling::ApplyAISteering(float steerVal) {
  const float gainWeight = Clamp01((std::abs(steerVal) - steerTuning.rivalGainStart) / steerTuning.rivalGainRange);
  _clampedTurnAngle = Clamp((steerTuning.rivalGain * gainWeight + 1) * steerVal, -1, 1) * (1 - _driftP);
}

float DriftHandling::SteeringTimeScale() const {
  const float scale = engine::Clock::scale;
  const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  return sequence && scale > 0 ? scale + (1 - scale) * (sequence->lowTimeScaleSteeringBoost / scale) : scale;
}

// True if the car has lost its speed at a wall and doesn't point along the road. It then turns back by itself, whatever the driver
// does.
bool DriftHandling::IsStuckAtWall() const {
  constexpr float maxSpeed = 25,  // m/s
      maxAlignment = .98f;        // cosine of the angle between car and road
  return _rbVelMag < maxSpeed && IsGrinding() && Dot(_TransformForward, _car->GetPlanarTrackForward()) < maxAlignment;
}

void DriftHandling::Steer(float step) {
  if (DidCrash()) {
    const float drag = _isTouchingGround ? .05f : 0;
    carRB->SetDrag(drag);
    carRB->SetAngularDrag(drag);
    return;
  }
  const bool isTurningOffWall = IsStuckAtWall();
  const float slowMotion = 1 - engine::Clock::scale, speedRatio = _currentSpeedRatio, timeScale = SteeringTimeScale();
  const float gainBelowTopSpeed = isTurningOffWall ? 1 : tuning.SteerSpeedPowerCurve.Evaluate(speedRatio);
  const float slowMotionGain =
      1 + steerTuning.gainInSlowMotion * slowMotion + steerTuning.gainByHandling * _handling_statP * slowMotion;
  const float turnRate = _steerSpeed * (speedRatio + (1 - speedRatio) * gainBelowTopSpeed) * slowMotionGain;
  _steerControl = Clamp01(_steerControl + steerTuning.controlRecovery * step);
  float steer = _clampedTurnAngle;
  if (isTurningOffWall) steer = Dot(_TransformRight, _car->GetPlanarTrackForward()) > 0 ? 1 : -1;

  Vector3 angularVelocity = carRB->AngularVelocity();
  if (_isTouchingGround) {
    _steeringMultiplier = Clamp01(_steeringMultiplier + Clamp(step * 10, .25f, 1));
    angularVelocity.y += _steerControl * (timeScale * turnRate * steer * _steeringMultiplier - angularVelocity.y);
  } else {
    _steeringMultiplier = Clamp01(_steeringMultiplier - Clamp(step * 2.5f, .25f, 1));
    if (_car->CInput()->HasInput())
      angularVelocity.y += _steerControl * (timeScale * turnRate * steer - angularVelocity.y) * steerTuning.airControl;
  }
  SetAngularVelocity(angularVelocity);
  _wheelsController->RotateWheels(*this, velocity(), carRB->AngularVelocity(), _rbVelMag, speedRatio);
}

// Steers the player along the roadside instead of into it. Heading and velocity turn together, so a drift stays as deep as it is.
// Grip that would turn the car further into the wall is cancelled. The assistance continues for a moment after the player stops
// steering, in case that came too late.
void DriftHandling::SteerAlongRoadside(float step) {
  constexpr float maxTimeAfterSteering = 1,  // s
      fullOverrideRate = .15f;  // turn rate of the assistance in rad/s at which it overrides all steering into the wall
  _timeSinceSteering = _car->CInput()->HasInput() ? 0 : _timeSinceSteering + step;
  if (_timeSinceSteering > maxTimeAfterSteering || !_isTouchingGround || DidCrash()) return;
  const float assistRate = TurnToKeepOnRoad(*_car);
  if (assistRate == 0) return;
  const Vector3 currentVelocity = velocity(), angularVelocity = carRB->AngularVelocity();
  const float wallSide = -engine::Sign(assistRate);
  const float spinOverride = angularVelocity.y * wallSide > 0 ? Clamp01(std::abs(assistRate) / fullOverrideRate) : 0;
  // Rate in rad/s at which the tyres turn the velocity. It can't exceed the car's own turn rate, except in a collision. When the
  // player stops steering, the tyres may end the drift.
  const float velocityTurnRate = wallSide * engine::Cross(_velDirectionCached, VelocityNormal()).y / step;
  const float gripOverride = _timeSinceSteering == 0 ? spinOverride * Clamp(velocityTurnRate, 0, std::abs(angularVelocity.y)) : 0;
  AddVelocity(engine::Cross(engine::Vector3Up, currentVelocity) * ((assistRate - wallSide * gripOverride) * step));
  SetAngularVelocity({angularVelocity.x, assistRate + angularVelocity.y * (1 - spinOverride), angularVelocity.z});
}

}  // namespace KovraEngine
