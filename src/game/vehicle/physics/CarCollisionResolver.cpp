#include "game/vehicle/physics/CarCollisionResolver.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/FxDoor.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Contact, engine::Dot, engine::ForceMode, engine::Normalized, engine::Ref, engine::RigidBody, engine::Vector3;

namespace KovraEngine {

REGISTER(CarCollisionResolver);

CarCollisionResolver::CarCollisionResolver() = default;
CarCollisionResolver::~CarCollisionResolver() = default;

void CarCollisionResolver::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(smashCollisionImpulseScale);
  FIELD(smashCollisionVerticalSpeed);
  FIELD(smashCollisionAngularRate);
  FIELD(carCollisionImpulseScale);
  FIELD(carCollisionVerticalSpeed);
  FIELD(carCollisionPitchRoll);
  FIELD(carCollisionAngularRate);
  FIELD(carCollisionFlipScale);
  FIELD(AllowFlipOnTakedown);
}

// ---- set-up

void CarCollisionResolver::Init(Ref<DriftCar> inCar, Ref<DriftHandling> inHandling, Ref<RigidBody> inRB) {
  car = inCar;
  handling = inHandling;
  carRB = inRB;
  damageProcessor = std::make_unique<CarDamageProcessor>(handling, car);
  std::erase_if(_originalRBMasses, [](auto& entry) { return !entry.first; });  // bodies of a previous car
  for (Ref<RigidBody> body : AttachedBodies()) _originalRBMasses[body] = body->Mass();
}

// Doesn't reset the times since the last contacts with walls and rivals.
void CarCollisionResolver::Reset() {
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = _initialSpawnBuffer = 0;
  _averageWallCrashesPerMinute = _manualRespawnButtonHideBuffer = 0;
  _stuckBufferInitialImmobile = _stuckBufferTimerImmobile = 0;
  _stuckBufferInitialVerySlow = _stuckBufferTimerVerySlow = 0;
  ResetRigidBodyMasses();
}

std::vector<Ref<RigidBody>> CarCollisionResolver::AttachedBodies() const {
  auto bodies = car->object->All<RigidBody>(engine::Scope::Descendants, engine::Inactive::Include);
  std::erase_if(bodies, [this](Ref<RigidBody> body) { return body->object == car->object; });
  return bodies;
}

void CarCollisionResolver::SetRigidBodyMasses(float mass) {
  for (Ref<RigidBody> body : AttachedBodies()) body->SetMass(mass);
}

void CarCollisionResolver::ResetRigidBodyMasses() {
  for (auto& [body, mass] : _originalRBMasses)
    if (body) body->SetMass(mass);
}

// ---- contacts

bool CarCollisionResolver::IsIgnored(const Contact& contact) const {
  return !car || !carRB || !GameEngine::InstanceOrDefault() || car->IsReplayMode() || car->DidCrash || !contact.object;
}

static bool IsWall(const Contact& contact) {
  constexpr float maxUprightness = .5f;  // cosine of 60 degrees; steeper ground is a wall
  const int layer = contact.object->layer;
  const bool isSteep = contact.points[0].normal.y <= maxUprightness;
  return layer == Layers::EngineWall || layer == Layers::EngineInvisibleWall || (layer == Layers::EngineGround && isSteep);
}

void CarCollisionResolver::AtContactBegin(const Contact& contact) {
  if (IsIgnored(contact) || contact.points.empty()) return;
  if (IsWall(contact)) return handleWallPhysicsResponse(contact, ContactPhase::Begin);
  switch (contact.object->layer) {
    case Layers::EngineGround: return handleGroundPhysicsResponse();
    case Layers::EngineCivilian: return HitCivilian(contact);
    case Layers::EngineRivalCar: return HitRival(contact);
    case Layers::EngineSmashable: return HitSmashable(contact);
  }
}

// Called in each physics step in which a contact lasts.
void CarCollisionResolver::AtContactStay(const Contact& contact) {
  if (IsIgnored(contact) || GameEngine::Instance()->EngineState() == ENGINESTATE::paused) return;
  NoteContactOfSlowCar();
  if (contact.points.empty()) return;
  NoteContactOfOverturnedCar();
  PushObstacle(contact);
  EmitContactSparks(contact);
  if (IsWall(contact)) handleWallPhysicsResponse(contact, ContactPhase::Stay);
}

// Creates sparks where the car's body touches something. The underside causes no sparks, since it may touch kerbs.
void CarCollisionResolver::EmitContactSparks(const Contact& contact) {
  constexpr float minSpeed = 7.5f;              // m/s
  constexpr float sparksPerSpeed = 10;          // number of sparks for each m/s
  constexpr float minUndersideAlignment = .5f;  // cosine of the angle between the contact's normal and the car's upward direction
  const float speed = handling->VelocityMagnitude();
  if (speed <= minSpeed) return;
  const Vector3 up = car->object->Transform()->Up();
  for (const engine::ContactPoint& point : contact.points)
    if (up.y < 0 || Dot(up, point.normal) < minUndersideAlignment) car->SparksHitCollision(speed * sparksPerSpeed, point.position);
}

// ---- used by several responses

bool CarCollisionResolver::IsMuscle() const { return handling->CarType() == eCarType::Muscle; }

Ref<CarCamera> CarCollisionResolver::CameraOnCar() const {
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  return camera && camera->cameraSubject == car ? camera : nullptr;
}

Ref<CarCamera> CarCollisionResolver::CameraOfDriver() const {
  return car->IsPlayer && handling->linkHandlingToCamera ? GameEngine::Instance()->Camera() : nullptr;
}

void CarCollisionResolver::RestoreVelocity() {
  handling->SetVelocity(handling->CachedVelocity());
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
}

void CarCollisionResolver::RetainSpin(float share) {
  handling->LerpAngularVelocity(handling->CachedAngularVelocity(), share);
  handling->ResetCachedAngularVelocity();
}

// ---- passing of time

void CarCollisionResolver::EachStep() {
  _flippedScrapeBuffer -= engine::Clock::delta;
  if (GameEngine::InstanceOrDefault() && car && handling->IsTouchingGround()) RespondToWheelContact();
}

void CarCollisionResolver::EachFrame() {
  constexpr float settlingTime = .174f;  // s; the timers start once the cars have dropped onto the road
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || race->TimeElapsed() < settlingTime) return;
  const float delta = Timers::GameDT();
  _grindTime -= delta;
  _timeSinceLastWallCrash += delta;
  _tdBumpSpeedLossBuffer -= delta;
  UpdateLandingTimes(delta);
  RespawnIfOverturned(delta);
  RespawnIfStuck(delta);
  UpdateRespawnButton(delta);
}

// ---- wrecks

void CarCollisionResolver::RigidFlip(Vector3 sourcePoint) {
  // How strongly the car somersaults and rolls. The body's limit of 7 rad/s is far exceeded, so only the ratio of the two counts.
  constexpr float tumble = 100, roll = 250;
  constexpr float fling = 5;            // m/s away from the cause, also divided by the mass
  constexpr float upwardsRatio = 2.5f;  // upward speed, relative to `fling`
  SetRigidBodyMasses(FxDoor::looseMass);
  const float mass = carRB->Mass();
  const float signX = DzMath::rflip(), signY = DzMath::rflip(), signZ = DzMath::rflip();
  carRB->AddTorque(Vector3(signX * tumble, signY * tumble, signZ * roll) / mass, ForceMode::VelocityChange);
  const Vector3 direction = Normalized(PositionOf(*car) - sourcePoint) + engine::Vector3Up * upwardsRatio;
  carRB->AddForce(direction * fling / mass, ForceMode::VelocityChange);
}

// Throws the wreck away from the player's car, upwards and to the side of its tail, and lets it spin.
void CarCollisionResolver::TakedownFlip() {
  if (!AllowFlipOnTakedown) return;
  constexpr float awaySpeed = 10, sidewaysSpeed = 20, upwardSpeed = 5;  // m/s
  SetRigidBodyMasses(FxDoor::looseMass);
  engine::Transform& transform = *car->object->Transform();
  const Vector3 away = Normalized(DzMath::Horizontal(transform.Position() - PositionOf(*GameEngine::PlayerCar())));
  const Vector3 left = engine::Cross(away, engine::Vector3Up);      // as seen by the player
  const float side = engine::Sign(Dot(left, transform.Forward()));  // 1: the wreck's nose points to the left; -1: to the right
  const Vector3 towardsTail = Normalized(left) * -side;
  handling->SetVelocity(
      DzMath::Horizontal(handling->CachedVelocity()) + away * awaySpeed + towardsTail * sidewaysSpeed + Vector3(0, upwardSpeed, 0));

  constexpr float rollAngle = 6;  // degrees
  transform.SetRotation(transform.Rotation() * engine::AngleAxis(side * -rollAngle, engine::Vector3Forward));

  // The car somersaults and rolls, and hardly turns. The speed exceeds a body's limit, so that the car spins as fast as it can.
  constexpr float maxSpin = 1000;  // rad/s
  constexpr float tumble = 20;     // somersaults and rolls are this many times as fast as turns
  const Vector3 axis = transform.Right() * tumble + transform.Up() * side - transform.Forward() * (side * tumble);
  carRB->SetAngularVelocity(axis * maxSpin);
  handling->ResetCachedAngularVelocity();
  handling->ResetCachedVelocity();
}

}  // namespace KovraEngine
