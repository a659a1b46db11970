#include "game/race/track/SmashableObject.h"
#include "core/Layers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Renderer.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/UpdatableObjectManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::RigidBody, engine::SceneObject, KovraEngine::DriftCar;

REGISTER(SmashableObject);

static constexpr float restCheckInterval = 2;  // s between two checks whether an object is at rest

// Returns the time in s until a new object's first check. The times of successive objects differ, so that not all of them are
// checked in the same step.
static float NextTimeUntilFirstCheck() {
  static engine::Static<float> nextTime;
  constexpr float difference = .016f;  // s; about the time of a step
  const float time = nextTime;
  nextTime = time + difference > restCheckInterval ? 0 : time + difference;
  return time;
}

void SmashableObject::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(value);
  FIELD(type);
  FIELD(didShakeCamera);
}

void SmashableObject::AtCreation() {
  constexpr float mass = .1f;                  // tonnes
  constexpr float maxAngularVelocity = 40;     // rad/s
  const engine::Vector3 minColliderSize(.2f);  // m; cars would pass through thinner objects

  _rb = object->Get<RigidBody>();
  if (_rb) {
    _rb->SetKinematic(false);
    _rb->SetFrozen(false);
    _rb->SetInterpolated(true);
    _rb->SetMass(mass);
    _rb->SetMaxAngularVelocity(maxAngularVelocity);
  }
  const Ref<engine::BoxCollider> box = object->Get<engine::BoxCollider>();
  if (box) box->SetSize(glm::max(box->Size(), minColliderSize));

  _reSleepCheckTimer = NextTimeUntilFirstCheck();
  if (UpdatableObjectManager::IsInstantiated()) UpdatableObjectManager::Instance()->AddSmashableObject(this);
}

void SmashableObject::AtDestruction() {
  if (UpdatableObjectManager::IsInstantiated()) UpdatableObjectManager::Instance()->RemoveSmashableObject(this);
}

void SmashableObject::AtEnable() {
  _isSleeping = true;
  if (_rb) _rb->Sleep();
}

void SmashableObject::EachStep() {
  constexpr float restSpeed = .71f;  // m/s; slower objects fall asleep
  _firstUpdate = false;
  if (!_rb) return;
  if (_isSleeping) {
    if (!_rb->IsSleeping()) _rb->Sleep();  // the physics also wakes bodies that merely touch others
    return;
  }
  _reSleepCheckTimer -= engine::Clock::delta;
  if (_reSleepCheckTimer >= 0) return;
  _isSleeping = engine::Magnitude(_rb->Velocity()) < restSpeed;
  _reSleepCheckTimer = restCheckInterval;
}

void SmashableObject::WakeRB(float minTimeAwake) {
  _isSleeping = false;
  _reSleepCheckTimer += minTimeAwake;
  if (_rb) _rb->WakeUp();
}

bool SmashableObject::IsFlying() const { return !_isSleeping && _rb && _rb->IsDebris() && !_rb->IsSleeping(); }

bool SmashableObject::HasBounds() const { return bool(object->Get<engine::Renderer>(engine::Scope::Descendants)); }

engine::Bounds SmashableObject::GetBounds() const {
  return HasBounds() ? object->Get<engine::Renderer>(engine::Scope::Descendants)->WorldBounds() : engine::Bounds();
}

engine::CullingGroup::Sphere SmashableObject::GetBoundingSphere() const {
  return engine::CullingGroup::Sphere::Around(GetBounds());
}

void SmashableObject::SettleOnGround() {
  constexpr float searchDepth = 50;  // m
  constexpr int solidLayers = LayerMasks::EngineGround | LayerMasks::EngineWall;
  const Ref<engine::BoxCollider> box = object->Get<engine::BoxCollider>();
  engine::Transform& transform = *object->Transform();
  const engine::RaycastHit ground = engine::Physics::RaycastDown(transform.Position(), searchDepth, solidLayers);
  if (ground && box) {
    const engine::Vector3 center = ground.point + ground.normal * (box->Size().y / 2);
    const engine::Vector3 forward = engine::Cross(transform.Right(), ground.normal);
    transform.SetPositionAndRotation(center, engine::LookRotation(forward, ground.normal));
  }
  _isSleeping = true;
  if (_rb) _rb->Sleep();
}

// ---- collisions

void SmashableObject::AtContactBegin(const engine::Contact& contact) {
  const bool touchesPlacement = _firstUpdate;              // before its first step, the object touches what it is placed on
  const bool liesOnGround = _isSleeping && !contact.body;  // only contacts with bodies, such as cars, wake the object
  if (touchesPlacement || liesOnGround) return;
  _isSleeping = false;
  PlayObjectAudio();
  WakeChildren();
  const Ref<DriftCar> car = contact.object ? contact.object->Get<DriftCar>() : nullptr;
  if (car) OnHitByCar(*car);
}

void SmashableObject::OnHitByCar(DriftCar& car) const {
  constexpr float soundForce = .25f;  // 0 to 1; low, since loose objects are light
  Data_Audio::sounds().CarCollision()->Play(car.object);
  Data_Audio::sounds().CarCollision()->SetParameter("force", soundForce, car.object);
  if (GameEngine::PlayerCar() != &car) return;
  car.AddDestructionPoints(value);
  LevelGoalCheck::AddDestructionPoints(value);
}

static Row<DAudio> CollisionSound(SmashableType type) {
  switch (type) {
    case SmashableType::Barrel: return Data_Audio::sounds().CarCollisionBarrel();
    case SmashableType::Fence: return Data_Audio::sounds().CarCollisionFence();
    default: return Data_Audio::sounds().CarCollisionBox();
  }
}

void SmashableObject::PlayObjectAudio() const {
  const Row<DAudio> sound = CollisionSound(type);
  sound->Play(object);
  sound->SetParameter("force", 1);  // without an emitter, this applies wherever the sound plays
}

// Moves the parts out of this object, so that they fly as bodies of their own.
void SmashableObject::WakeChildren() {
  if (_didWakeChildren) return;
  _didWakeChildren = true;
  for (const Ref<SceneObject>& part : SceneObjectExtensions::ChildrenOf(*object)) {
    if (Ref<SmashableObject> smashable = part->Get<SmashableObject>()) smashable->WakeRB(0);
    const Ref<RigidBody> body = part->Get<RigidBody>();
    if (!body) continue;
    part->SetParent(object->Parent());
    body->SetKinematic(false);
    body->SetUseGravity(true);
    body->WakeUp();
    if (_rb) body->SetVelocity(_rb->Velocity());
  }
}
