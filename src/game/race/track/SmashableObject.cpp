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

using engine::Ref, engine::RigidBody, engine::SceneObject;

REGISTER(SmashableObject);

static constexpr float restCheckInterval = 2;  // s between two checks whether the object is at rest

static engine::Static<float> nextFirstCheck;  // s

// Returns the time in s until a new object's first check. The times differ, so that not all objects are checked in the same step.
static float TakeTimeUntilFirstCheck() {
  constexpr float step = .016f;  // s
  const float time = nextFirstCheck;
  nextFirstCheck = time + step > restCheckInterval ? 0 : time + step;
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
  if (Ref<engine::BoxCollider> box = object->Get<engine::BoxCollider>()) box->SetSize(glm::max(box->Size(), minColliderSize));
  _reSleepCheckTimer = TakeTimeUntilFirstCheck();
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
  constexpr float restSpeed = .71f;  // m/s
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

engine::Bounds SmashableObject::GetBounds() const {
  const Ref<engine::Renderer> renderer = object->Get<engine::Renderer>(engine::Scope::Descendants);
  return renderer ? renderer->WorldBounds() : engine::Bounds();
}

engine::CullingGroup::Sphere SmashableObject::GetBoundingSphere() const {
  const engine::Bounds box = GetBounds();
  return {box.center, engine::Magnitude(box.extents)};
}

void SmashableObject::SettleOnGround() {
  constexpr float searchDepth = 50;  // m
  const Ref<engine::BoxCollider> box = object->Get<engine::BoxCollider>();
  engine::Transform& transform = *object->Transform();
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(transform.Position(), searchDepth, LayerMasks::EngineGround | LayerMasks::EngineWall);
  if (ground && box) {
    const engine::Vector3 forward = engine::Cross(transform.Right(), ground.normal);
    transform.SetPositionAndRotation(
        ground.point + ground.normal * (box->Size().y / 2), engine::LookRotation(forward, ground.normal));
  }
  _isSleeping = true;
  if (_rb) _rb->Sleep();
}

// ---- collisions

void SmashableObject::AtContactBegin(const engine::Contact& contact) {
  const bool liesOnGround = _isSleeping && !contact.body;
  if (_firstUpdate || liesOnGround) return;  // contacts before the first step come from objects that are placed on the ground
  _isSleeping = false;
  PlayObjectAudio();
  WakeChildren();

  const Ref<KovraEngine::DriftCar> car = contact.object ? contact.object->Get<KovraEngine::DriftCar>() : nullptr;
  if (!car) return;
  Data_Audio::sounds().CarCollision()->Play(car->object);
  Data_Audio::sounds().CarCollision()->SetParameter("force", .25f, car->object);
  if (car != GameEngine::PlayerCar()) return;
  car->AddDestructionPoints(value);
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
  sound->SetParameter("force", 1);  // applies wherever this sound plays, so all objects sound as if they were hit equally hard
}

// Detaches the parts, which then move as separate physical bodies.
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
