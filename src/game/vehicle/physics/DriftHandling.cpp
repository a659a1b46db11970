#include "game/vehicle/physics/DriftHandling.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

REGISTER(DriftHandling);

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
bool DriftHandling::IsGrinding() const {
  constexpr float minGrindTime = .9f;  // GrindTime is 1 during contact with a wall, then falls
  return collisionResolver && collisionResolver->GrindTime() > minGrindTime;
}

// ---- set-up

// Removes the physics in the vehicle's model, except for the hull's collider, since the car has a body of its own.
static void KeepOnlyHull(const Vehicles::Vehicle& vehicle, Ref<engine::PhysicMaterial> material) {
  const Ref<engine::SceneObject> hull = vehicle.TransformCollider->object;
  for (Ref<engine::RigidBody> body : vehicle.object->All<engine::RigidBody>(engine::Scope::Descendants, engine::Inactive::Include))
    body->Destroy();
  for (Ref<engine::Collider> collider :
      vehicle.object->All<engine::Collider>(engine::Scope::Descendants, engine::Inactive::Include)) {
    collider->SetMaterial(material);
    if (collider->object != hull) collider->SetEnabled(false);
  }
}

void DriftHandling::SetupHandling(Ref<Vehicles::Vehicle> vehicle) {
  _hints.Begin();
  for (auto& wheel : _wheelData) wheel.Reset();
  if (!hollywoodJumpFwdLookTarget) hollywoodJumpFwdLookTarget = engine::SceneObject::Create("forwrdTLocator", object);

  KeepOnlyHull(*vehicle, pMaterial);
  InitRigidBody();
  carRB->SetMass(vehicle->CarData->mass);
  centerOfMassOffset = vehicle->CarData->centerOfMass;
  UpdateCenterOfMass();

  if (Ref<LevelController> level = GameEngine::Instance()->Level()) {
    carRB->SetVelocity(level->initialVelocity);
    _gearSpeedRaw = level->initialGearSpeed;
  }
  ResetCachedVelocity();
  const Vector3 hullPosition = vehicle->TransformCollider->LocalPosition();
  const float hullHeight = vehicle->Data.wheelRadius - vehicle->Data.bodyOffsetYGame;  // relative to the road
  vehicle->TransformCollider->SetLocalPosition({hullPosition.x, hullHeight, hullPosition.z});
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

// Sets the centre of mass. The sheet's offset is relative to the car's origin, but its height is relative to the centre of the
// hull. If all of it were relative to the hull, the centre of mass would lie just in front of the rear axle and the car would do
// wheelies.
void DriftHandling::UpdateCenterOfMass() {
  if (!carRB) return;
  carRB->ResetCenterOfMass();
  carRB->SetCenterOfMass({centerOfMassOffset.x, carRB->CenterOfMass().y + centerOfMassOffset.y, centerOfMassOffset.z});
}

void DriftHandling::Reset(float speedRatio) {
  if (collisionResolver) collisionResolver->Reset();
  StopBoostEffects();
  _boost.Stop();
  _topGearLevel = _gearSpeedRaw = 0;
  ReloadBodyDynamicsSettings();
  _carBodyPitch = 0;
  SetSpeed(speedRatio);
  SetAngularVelocity(engine::Vector3Zero);
  _lastPosition.reset();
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
  if (_car->IsReplayMode()) return RotateWheelsOfReplay();
  const float step = engine::Clock::delta;

  CacheAxes();
  RecoverFromKnock(step);
  UpdateDrag();
  RespawnIfUpsideDown(step);
  UpdateStatMeterDrift(step);
  UpdateDrift();
  UpdateStraightLineSpeed(step);
  UpdateGearSpeed(step);
  UpdateTopGear(step);

  _dragCompensationVec = engine::Vector3Zero;
  ++CurrentFrameOffset;
  // Reusing the grip of the last step saves time. Wrecks turn too fast for that: the force that has just stopped them would push
  // them back. Tankers have more grip than other cars, and would start to swing at high speed.
  const bool reusesGrip = !IsPlayer() && !DidCrash() && !isBigVehicle && CurrentFrameOffset % 2 == 0;
  if (!reusesGrip)
    for (CarForces& forces : _carForces) forces.Clear();
  UpdateWheelContacts(step, reusesGrip);
  ApplyDriveForces(step);
  if (_isTouchingGround) ApplyDragAboveTopSpeed(step);
  if (_manualBrakeBuffer > 0) _manualBrakeBuffer -= step;
  ApplySprings();
  Steer(step);
  if (IsPlayer()) SteerAlongRoadside(step);

  _wasTouchingGround = _isTouchingGround;
  UpdateBodyDynamics(step);
  ResetCachedAngularVelocity();
  ResetCachedVelocity();
  _velDirectionCached = VelocityNormal();
}

// A recorded car is moved by its replay, so only its wheels turn here.
void DriftHandling::RotateWheelsOfReplay() {
  Vector3 replayVelocity = _car->GhostDriver()->ReplaySystem()->GetPlaybackAverageVelocity();
  replayVelocity.y = 0;
  const float speed = engine::Magnitude(replayVelocity);
  _wheelsController->RotateWheels(*this, replayVelocity, engine::Vector3Zero, speed, Clamp01(speed / TopSpeed()));
}

void DriftHandling::RecoverFromKnock(float step) {
  constexpr float recovery = .33f;  // share of the grip that returns per s after a collision
  if (_knockFrictionLoss > 0) _knockFrictionLoss = std::max(_knockFrictionLoss - recovery * step, 0.f);
}

void DriftHandling::CacheAxes() {
  const Transform& transform = *object->Transform();
  _TransformUp = transform.Up();
  _TransformForward = transform.Forward();
  _TransformRight = transform.Right();
  _TransformPosition = transform.Position();
}

void DriftHandling::UpdateDrag() {
  constexpr float dragOnGrid = 10;  // holds the cars in their places
  constexpr float wreckDrag = .05f;
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  float drag = 0;
  if (DidCrash()) drag = _isTouchingGround ? wreckDrag : 0;
  else if (state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro) drag = dragOnGrid;
  carRB->SetDrag(drag);
  carRB->SetAngularDrag(drag);
}

void DriftHandling::RespawnIfUpsideDown(float step) {
  if (DidCrash()) return;
  if (_TransformUp.y >= 0) {
    _upsideDownBuffer = 0;
    return;
  }
  constexpr float minDistanceToPlayer = 60;  // m; the player mustn't see opponents respawn
  if (IsPlayer() || _car->DistanceToPlayer() > minDistanceToPlayer) _upsideDownBuffer += step;
  const float maxTimeUpsideDown = IsPlayer() ? 4 : 6;  // s
  if (_upsideDownBuffer <= maxTimeUpsideDown) return;
  _upsideDownBuffer = 0;
  _car->Respawn({.enableCameraSequence = true});
}

void DriftHandling::UpdateDrift() {
  // A slow car that turns isn't drifting.
  constexpr float minDriftSpeed = 1, fullDriftSpeed = 15;  // m/s
  const Vector3 currentVelocity = velocity();
  _rbVelMag = std::hypot(currentVelocity.x, currentVelocity.z);
  _currentSpeedRatio = Clamp01(_rbVelMag / TopSpeed());

  _lastDriftP = _driftP;
  const float slipAngle =
      std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(_TransformForward), DzMath::Heading(currentVelocity)));
  _driftP = Clamp01(slipAngle / DzMath::R45);
  if (_rbVelMag < minDriftSpeed) _driftP = 0;
  else if (_rbVelMag < fullDriftSpeed) _driftP *= _rbVelMag / fullDriftSpeed;
}

// Updates the speed that the car regains after a drift: see RecoverStraightLineSpeed. It is limited to the current speed only while
// driving straight. Otherwise, two seconds of drifting would cost half the speed.
void DriftHandling::UpdateStraightLineSpeed(float step) {
  constexpr float straightMaxDrift = .2f;              // largest drift that counts as driving straight
  constexpr float minStraightTime = 1;                 // s for which the car has to drive straight before its speed counts
  constexpr float hardSteer = .9f, hardSteerLoss = 5;  // m/s that are lost per s while steering harder
  if (_driftP < straightMaxDrift) {
    _straightLineSpeedIncreaseBuffer += step;
    if (_straightLineSpeedIncreaseBuffer > minStraightTime)
      _straightLineSpeed = std::max(_straightLineSpeed, _rbVelMag * (1 - _driftP / straightMaxDrift));
    _straightLineSpeed = std::min(_straightLineSpeed, _rbVelMag);
  } else _straightLineSpeedIncreaseBuffer = 0;
  if (std::abs(_clampedTurnAngle) > hardSteer && _straightLineSpeed > 0) _straightLineSpeed -= hardSteerLoss * step;
}

// ---- gears

// The gear speed, from 0.1 to 1, rises while a car drives fast and straight. HandlingTuning::gearSpeedCurve maps it to thrust.
void DriftHandling::UpdateGearSpeed(float step) {
  constexpr float maxDriftOfMost = .25f, maxDriftOfLight = .35f;  // the gear speed rises up to this drift; full handling doubles it
  constexpr float gainPerAcceleration = .25f;                     // additional gain per s with a full acceleration stat
  const float baseLimit = IsLight() ? maxDriftOfLight : maxDriftOfMost;
  const float maxDrift = _handling_statP * baseLimit + baseLimit;
  float buildUpTime = 8;  // s to the full gear speed while driving straight, without the gain by acceleration
  if (IsLight()) buildUpTime = 7;
  else if (IsHeavy()) buildUpTime = 5.75f;
  if (_driftP < maxDrift) _gearSpeedRaw += (gainPerAcceleration * _accel_statP + (1 - _driftP / maxDrift) / buildUpTime) * step;

  _gearSpeedRaw = std::min(_gearSpeedRaw, _currentSpeedRatio * _currentSpeedRatio);
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) _gearSpeedRaw = 0;
  _gearSpeedRaw = Clamp(_gearSpeedRaw, .1f, 1);
}

// The top gear lets a car exceed its top speed: see PushInTopGear. It engages while the gear speed is high.
void DriftHandling::UpdateTopGear(float step) {
  constexpr float rate = 4, ratePerAcceleration = .5f;
  constexpr float gainStart = .75f;  // gear speed from which the level rises; between _topGearThreshold and this value, it falls
  constexpr float fadeTime = 2.5f;   // s
  if (_gearSpeedRaw > _topGearThreshold) {
    const float accelerationFactor = ratePerAcceleration * _accel_statP + 1;
    _topGearLevel += step / _topGearPeakTime * accelerationFactor * rate * (_gearSpeedRaw - gainStart);
  } else _topGearLevel -= step / fadeTime;

  // A deep drift engages the top gear within a few steps, so that the car leaves the bend fast.
  float minDrift = .35f;
  if (IsHeavy()) minDrift = .25f;
  else if (IsLight()) minDrift = .65f;
  const float gainPerStep = minDrift - 2 * step * _driftP;  // .2 to .65
  if (_driftP > minDrift) _topGearLevel += gainPerStep;
  _topGearLevel = Clamp01(std::min(_topGearLevel, _currentSpeedRatio));
}

}  // namespace KovraEngine
