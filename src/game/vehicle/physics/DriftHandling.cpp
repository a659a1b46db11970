#include "game/vehicle/physics/DriftHandling.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp01, engine::Ref, engine::Transform, engine::Vector3;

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

// ---- state of the car and the race

bool DriftHandling::IsPlayer() const { return _car->IsPlayer; }
bool DriftHandling::DidCrash() const { return _car->DidCrash; }
bool DriftHandling::NavigatorHasControl() const { return _car->Navigator() && _car->Navigator()->HasControl(); }

bool DriftHandling::IsWaitingForStart() {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  return state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro;
}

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

static void SetHullHeight(const Vehicles::Vehicle& vehicle) {
  Vector3 position = vehicle.TransformCollider->LocalPosition();
  position.y = vehicle.Data.wheelRadius - vehicle.Data.bodyOffsetYGame;  // m above the road
  vehicle.TransformCollider->SetLocalPosition(position);
}

void DriftHandling::SetupHandling(Ref<Vehicles::Vehicle> vehicle) {
  _hints.Begin();
  if (!hollywoodJumpFwdLookTarget) hollywoodJumpFwdLookTarget = engine::SceneObject::Create("forwrdTLocator", object);

  KeepOnlyHull(*vehicle, pMaterial);
  InitRigidBody();
  carRB->SetMass(vehicle->CarData->mass);
  centerOfMassOffset = vehicle->CarData->centerOfMass;
  UpdateCenterOfMass();
  SetHullHeight(*vehicle);  // after UpdateCenterOfMass, because the centre of mass depends on the hull's position

  if (Ref<LevelController> level = GameEngine::Instance()->Level()) {
    carRB->SetVelocity(level->initialVelocity);
    _gearSpeedRaw = level->initialGearSpeed;
  }
  ResetCachedVelocity();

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
  constexpr float startHeight = 2;  // m above the car, in case it is below the road
  Transform& transform = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::RaycastDown(
      transform.Position() + engine::Vector3Up * startHeight, castDist, LayerMasks::EngineWall | LayerMasks::EngineGround);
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

  ++CurrentFrameOffset;
  UpdateWheelContacts(step);
  ApplyDriveForces(step);
  if (_isTouchingGround) ApplyDragAboveTopSpeed(step);
  if (_manualBrakeBuffer > 0) _manualBrakeBuffer -= step;
  ApplySprings();
  Steer(step);
  if (IsPlayer()) SteerAlongRoadside(step);
  UpdateBodyDynamics(step);

  _wasTouchingGround = _isTouchingGround;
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

void DriftHandling::CacheAxes() {
  const Transform& transform = *object->Transform();
  _TransformUp = transform.Up();
  _TransformForward = transform.Forward();
  _TransformRight = transform.Right();
  _TransformPosition = transform.Position();
}

void DriftHandling::UpdateDrag() {
  constexpr float dragBeforeStart = 10;  // holds the cars in their places
  constexpr float dragOfWreck = .05f;    // only on the ground
  float drag = 0;
  if (DidCrash()) drag = _isTouchingGround ? dragOfWreck : 0;
  else if (IsWaitingForStart()) drag = dragBeforeStart;
  carRB->SetDrag(drag);
  carRB->SetAngularDrag(drag);
}

void DriftHandling::RespawnIfUpsideDown(float step) {
  constexpr float minDistanceToPlayer = 60;            // m; the player mustn't see opponents respawn
  const float maxTimeUpsideDown = IsPlayer() ? 4 : 6;  // s
  if (DidCrash()) return;
  if (_TransformUp.y >= 0) {
    _upsideDownBuffer = 0;
    return;
  }
  if (IsPlayer() || _car->DistanceToPlayer() > minDistanceToPlayer) _upsideDownBuffer += step;
  if (_upsideDownBuffer <= maxTimeUpsideDown) return;
  _upsideDownBuffer = 0;
  _car->Respawn({.enableCameraSequence = true});
}

void DriftHandling::UpdateDrift() {
  const Vector3 currentVelocity = velocity();
  _rbVelMag = std::hypot(currentVelocity.x, currentVelocity.z);
  _currentSpeedRatio = Clamp01(_rbVelMag / TopSpeed());

  _lastDriftP = _driftP;
  const float slipAngle =
      std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(_TransformForward), DzMath::Heading(currentVelocity)));
  _driftP = Clamp01(slipAngle / DzMath::R45);

  // A slow car that turns isn't drifting.
  constexpr float minDriftSpeed = 1;    // m/s
  constexpr float fullDriftSpeed = 15;  // m/s
  if (_rbVelMag < minDriftSpeed) _driftP = 0;
  else if (_rbVelMag < fullDriftSpeed) _driftP *= _rbVelMag / fullDriftSpeed;
}

}  // namespace KovraEngine
