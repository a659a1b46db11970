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

  for (Ref<engine::RigidBody> body : vehicle->object->All<engine::RigidBody>(engine::Reach::Below, true)) body->Destroy();
  for (Ref<engine::Collider> collider : vehicle->object->All<engine::Collider>(engine::Reach::Below, true)) {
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
  const Vector3 place = vehicle->TransformCollider->LocalPosition();
  vehicle->TransformCollider->SetLocalPosition({place.x, vehicle->Data.wheelRadius - vehicle->Data.bodyOffsetYGame, place.z});
  SetupWheels(*vehicle);
  _didSetupVehicle = true;
  ReloadBodyDynamicsSettings();
}

void DriftHandling::InitRigidBody() {
  carRB = object->Get<engine::RigidBody>();
  if (!carRB) carRB = object->Add<engine::RigidBody>();
  _carForces = {};
  const bool replay = _car->IsReplayMode();
  carRB->SetInterpolated(!replay);
  carRB->SetContinuous(false);
  carRB->SetFrozen(replay);
  carRB->SetDetectCollisions(!replay);
  carRB->SetKinematic(replay);
  carRB->SetUseGravity(!replay);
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
  Transform& place = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::Raycast(
      place.Position() + engine::Vector3Up * 2.f, -engine::Vector3Up, castDist, LayerMasks::EngineWall | LayerMasks::EngineGround);
  if (!hit) return;
  place.SetPosition(hit.point);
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
void DriftHandling::LerpVelocity(Vector3 to, float share) { AddVelocity((to - velocity()) * share); }
void DriftHandling::LerpAngularVelocity(Vector3 to, float share) {
  if (carRB) SetAngularVelocity(carRB->AngularVelocity() + (to - carRB->AngularVelocity()) * share);
}
void DriftHandling::SetSpeed(float share) { SetVelocity(object->Transform()->Forward() * (TopSpeed() * share)); }
void DriftHandling::SetSpeedPlanar(float share) {
  const Vector3 way = object->Transform()->Forward() * (TopSpeed() * share);
  SetVelocity({way.x, velocity().y, way.z});
}

// ---- physics step

void DriftHandling::EachStep() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!_didSetupVehicle || !_car || !race || race->EngineState() == ENGINESTATE::paused) return;
  if (_car->IsReplayMode()) {
    Vector3 way = _car->GhostDriver()->ReplaySystem()->GetPlaybackAverageVelocity();
    way.y = 0;
    const float speed = engine::Magnitude(way);
    return _wheelsController->RotateWheels(*this, way, engine::Vector3Zero, speed, Clamp01(speed / TopSpeed()));
  }
  const float step = engine::Clock::delta;
  CacheAxes();
  if (_knockFrictionLoss > 0) _knockFrictionLoss = std::max(_knockFrictionLoss - .33f * step, 0.f);
  SetDrag();
  RespawnIfUpsideDown(step);
  UpdateStatMeterDrift(step);
  MeasureDrift(step);
  MeasureStraightLine(step);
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
  const Transform& place = *object->Transform();
  _TransformUp = place.Up();
  _TransformForward = place.Forward();
  _TransformRight = place.Right();
  _TransformPosition = place.Position();
}

void DriftHandling::SetDrag() {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool held = state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro;
  carRB->SetDrag(held ? 10 : 0);
  if (held || !DidCrash()) carRB->SetAngularDrag(held ? 10 : 0);
}

void DriftHandling::RespawnIfUpsideDown(float step) {
  if (DidCrash()) return;
  if (_TransformUp.y >= 0) {
    _upsideDownBuffer = 0;
    return;
  }
  if (IsPlayer() || _car->DistanceToPlayer() > 60) _upsideDownBuffer += step;
  if (_upsideDownBuffer <= (IsPlayer() ? 4 : 6)) return;
  _upsideDownBuffer = 0;
  _car->Respawn(true);
}

static float Heading(Vector3 way) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, way); }

void DriftHandling::MeasureDrift(float) {
  const Vector3 v = velocity();
  _lastDriftP = _driftP;
  _rbVelMag = std::hypot(v.x, v.z);
  _currentSpeedRatio = Clamp01(_rbVelMag / TopSpeed());
  _driftP = Clamp01(std::abs(DzMath::getShortestAngleDiff(Heading(_TransformForward), Heading(v))) / DzMath::R45);
  if (_rbVelMag < 1) _driftP = 0;
  else if (_rbVelMag < 15) _driftP *= _rbVelMag / 15;
}

// Updates the speed that the car regains after a drift. It is limited to the current speed only while driving straight. Otherwise,
// two seconds of drifting would cost half the speed.
void DriftHandling::MeasureStraightLine(float step) {
  constexpr RecoveryTuning tuned;
  if (_driftP < tuned.straightMaxDrift) {
    _straightLineSpeedIncreaseBuffer += step;
    if (_straightLineSpeedIncreaseBuffer > tuned.straightAfter)
      _straightLineSpeed = std::max(_straightLineSpeed, _rbVelMag * (1 - _driftP / tuned.straightMaxDrift));
    _straightLineSpeed = std::min(_straightLineSpeed, _rbVelMag);
  } else _straightLineSpeedIncreaseBuffer = 0;
  if (std::abs(_clampedTurnAngle) > tuned.hardSteer && _straightLineSpeed > 0) _straightLineSpeed -= tuned.lostByHardSteer * step;
}

void DriftHandling::UpdateGears(float step) {
  const float width = IsLight() ? gearTuning.maxDriftOfLight : gearTuning.maxDrift, limit = _handling_statP * width + width;
  const float seconds = IsLight() ? gearTuning.secondsOfLight : IsHeavy() ? gearTuning.secondsOfHeavy : gearTuning.seconds;
  if (_driftP < limit) _gearSpeedRaw += (gearTuning.perAcceleration * _accel_statP + (1 - _driftP / limit) / seconds) * step;
  _gearSpeedRaw = std::min(_gearSpeedRaw, _currentSpeedRatio * _currentSpeedRatio);
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) _gearSpeedRaw = 0;
  _gearSpeedRaw = Clamp(_gearSpeedRaw, .1f, 1);

  if (_gearSpeedRaw > _topGearThreshold)
    _topGearLevel += step / _topGearPeakTime * (gearTuning.topPerAcceleration * _accel_statP + 1) * gearTuning.topPace *
        (_gearSpeedRaw - gearTuning.topFrom);
  else _topGearLevel -= step / gearTuning.topFades;
  // The drift limit isn't scaled by the step: with short steps, the level rises even while the car drifts beyond that limit.
  // Players are used to it.
  const float driftLimit = IsHeavy() ? gearTuning.topMaxDriftOfHeavy
      : IsLight()                    ? gearTuning.topMaxDriftOfLight
                                     : gearTuning.topMaxDrift;
  if (_driftP > driftLimit) _topGearLevel = std::max(_topGearLevel - (2 * step * _driftP - driftLimit), 0.f);
  _topGearLevel = Clamp01(std::min(_topGearLevel, _currentSpeedRatio));
}

// ---- steering

void DriftHandling::ApplyPlayerSteering(float steerVal) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() == ENGINESTATE::loading || race->EngineState() == ENGINESTATE::raceIntro) return;
  _clampedTurnAngle = steerVal;
  if (!linkHandlingToCamera || !race->Camera()) return;
  auto yaw = [](engine::Quaternion turn) {
    const Vector3 way = turn * engine::Vector3Forward;
    return std::atan2(way.x, way.z);
  };
  _clampedTurnAngle += steerTuning.towardsCamera *
      DzMath::getShortestAngleDiff(yaw(race->Camera()->NormalGameplayRotation()), yaw(object->Transform()->Rotation()));
}

void DriftHandling::ApplyAISteering(float steerVal) {
  const float more = Clamp01((std::abs(steerVal) - steerTuning.rivalGainFrom) / steerTuning.rivalGainRange);
  _clampedTurnAngle = Clamp((steerTuning.rivalGain * more + 1) * steerVal, -1, 1) * (1 - _driftP);
}

float DriftHandling::SteeringTimeScale() const {
  const float scale = engine::Clock::scale;
  const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  return sequence && scale > 0 ? scale + (1 - scale) * (sequence->lowTimeScaleSteeringBoost / scale) : scale;
}

// True if the car has lost its speed at a wall and doesn't point along the road. It then turns back by itself, whatever the driver
// does.
bool DriftHandling::IsStuckAtWall() const {
  constexpr float maxSpeed = 25, maxAlignment = .98f;  // m/s; cosine of the angle between car and road
  return _rbVelMag < maxSpeed && IsGrinding() && Dot(_TransformForward, _car->GetPlanarTrackForward()) < maxAlignment;
}

void DriftHandling::Steer(float step) {
  if (DidCrash()) {
    const float drag = _isTouchingGround ? .05f : 0;
    carRB->SetDrag(drag);
    carRB->SetAngularDrag(drag);
    return;
  }
  const bool turnsOffWall = IsStuckAtWall();
  const float slow = 1 - engine::Clock::scale, ratio = _currentSpeedRatio, pace = SteeringTimeScale();
  const float rate = _steerSpeed * (ratio + (1 - ratio) * (turnsOffWall ? 1 : tuning.SteerSpeedPowerCurve.Evaluate(ratio))) *
      (1 + steerTuning.gainInSlowMotion * slow + steerTuning.gainByHandling * _handling_statP * slow);
  _steerControl = Clamp01(_steerControl + steerTuning.controlRecovery * step);
  const float turn = turnsOffWall ? (Dot(_TransformRight, _car->GetPlanarTrackForward()) > 0 ? 1.f : -1.f) : _clampedTurnAngle;

  Vector3 spin = carRB->AngularVelocity();
  if (_isTouchingGround) {
    _steeringMultiplier = Clamp01(_steeringMultiplier + Clamp(step * 10, .25f, 1));
    spin.y += _steerControl * (pace * rate * turn * _steeringMultiplier - spin.y);
  } else {
    _steeringMultiplier = Clamp01(_steeringMultiplier - Clamp(step * 2.5f, .25f, 1));
    if (_car->CInput()->HasInput()) spin.y += _steerControl * (pace * rate * turn - spin.y) * steerTuning.inAir;
  }
  SetAngularVelocity(spin);
  _wheelsController->RotateWheels(*this, velocity(), carRB->AngularVelocity(), _rbVelMag, ratio);
}

// Steers the player along the roadside instead of into it. Heading and velocity turn together, so a drift stays as deep as it is.
// Grip that would turn the car further into the wall is cancelled. The assistance continues for a moment after the player stops
// steering, in case that came too late.
void DriftHandling::SteerAlongRoadside(float step) {
  // s; turn rate of the assistance in rad/s at which it overrides all steering into the wall
  constexpr float maxTimeAfterSteering = 1, fullOverrideRate = .15f;
  _timeSinceSteering = _car->CInput()->HasInput() ? 0 : _timeSinceSteering + step;
  if (_timeSinceSteering > maxTimeAfterSteering || !_isTouchingGround || DidCrash()) return;
  const float turn = TurnToKeepOnRoad(*_car);
  if (turn == 0) return;
  const Vector3 way = velocity(), spin = carRB->AngularVelocity();
  const float side = -engine::Sign(turn);  // direction of the wall
  const float held = spin.y * side > 0 ? Clamp01(std::abs(turn) / fullOverrideRate) : 0;
  // Rate in rad/s at which the tyres turn the velocity. It can't exceed the car's own turn rate, except in a collision. When the
  // player stops steering, the tyres may end the drift.
  const float velocityTurnRate = side * engine::Cross(_velDirectionCached, VelocityNormal()).y / step;
  const float gripOverride = _timeSinceSteering == 0 ? held * Clamp(velocityTurnRate, 0, std::abs(spin.y)) : 0;
  AddVelocity(engine::Cross(engine::Vector3Up, way) * ((turn - side * gripOverride) * step));
  SetAngularVelocity({spin.x, turn + spin.y * (1 - held), spin.z});
}

}  // namespace KovraEngine
