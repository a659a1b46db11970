#include "game/race/traffic/CivilianCar.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Contact.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/MeshRendererVisibilityCallback.h"
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/race/traffic/TrafficNode.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(CivilianCar);

static constexpr float modelScale = 1.2f;  // enlarged, to be visible early
static constexpr float maxDistance = 750;  // m from the player; cars that are further away are removed
static constexpr float minLifetime = 2;    // s; younger cars aren't removed
static constexpr float maxRiseSpeed = 10;  // m/s, for wrecks
// Share of m_Mass that counts when the car is spun. Low, so that a hit spins the car aside instead of slowing the other car down.
static constexpr float turningMassFraction = .05f;

void CivilianCar::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SpeedRange);
  FIELD(m_WheelBaseLength);
  FIELD(m_WheelRadius);
  FIELD(m_Mass);
  FIELD(m_AlwaysStationary);
  FIELD(m_Wheels);
  FIELD(m_Paint);
  FIELD(m_PaintColors);
  OPTIONAL(meshRendererVisibilityCallback);
  OPTIONAL(m_DamagedModel);
  OPTIONAL(m_CrashEffect);
  FIELD(m_DeactivateOnCrash);
}

bool CivilianCar::IsVisible() const { return meshRendererVisibilityCallback && meshRendererVisibilityCallback->IsVisible; }
bool CivilianCar::IsAtRest() const {
  return mState == State::Stationary || (IsCrashed() && engine::SqrMagnitude(mRigidBody->Velocity()) < 1);
}

void CivilianCar::AtCreation() { OwnTransform().SetLocalScale(Vector3(modelScale)); }
void CivilianCar::AtFirstFrame() {
  if (m_AlwaysStationary) {
    ResetState();
    mId = CivilianTrafficManager::GetNextId();
  }
}

void CivilianCar::ResetState() {
  mState = m_AlwaysStationary ? State::Stationary : State::Driving;
  mInitialized = mObstructed = mHasTargetPoint = false;
  mDead = mFlipped = mOnGround = false;
  mId = 0;
  mAge = mNearbyCivilianTimer = mPanicTimer = 0;
  mSpeedEased = mSpeedAdjust = mTorqueMultiplier = 0;
  mNearbyCivilians.clear();
  mPanicSource = nullptr;
  mTargetNode = nullptr;
  mSpeed = m_SpeedRange.Random();
  const FloatRange projectionLength{15, 50}, threatDistance{5, 50};  // m
  mDcProjectionLength = projectionLength.Random();
  mDcThreatThreshold = threatDistance.Random();
  ResetBody();
  RepairModel();
}

void CivilianCar::ResetBody() {
  mRigidBody = object->Get<engine::RigidBody>();
  mRigidBody->SetUseGravity(false);
  mRigidBody->SetInterpolated(true);
  mRigidBody->SetMass(1);  // t; m_Mass only scales impulses and the resistance to spinning
  mRigidBody->SetTurningMass(m_Mass * turningMassFraction);
  mRigidBody->SetMaxAngularVelocity(5);        // otherwise a hit would turn the car into the road in one step
  mRigidBody->SetMaxDepenetrationVelocity(0);  // a wreck isn't ejected from objects that it overlaps
  mRigidBody->SetDrag(.02f);
  mRigidBody->SetAngularDrag(.04f);
  mRigidBody->SetVelocity(engine::Vector3Zero);
  mRigidBody->SetAngularVelocity(engine::Vector3Zero);
  mRigidBody->Sleep();
}

void CivilianCar::RepairModel() {
  if (m_CrashEffect) {
    m_CrashEffect->Stop();
    m_CrashEffect->Clear();
    LimitCrashEffect();
  }
  if (m_DamagedModel) m_DamagedModel->SetActive(false);
  for (auto& part : m_DeactivateOnCrash)
    if (part) part->SetActive(true);
}

// Limits the particles of the crash effect. Its smaller parts stay complete; the first part, which has the most particles, gets the
// rest.
void CivilianCar::LimitCrashEffect() {
  constexpr int lowQualityBudget = 125, fullBudget = 250;  // particles
  const bool isLowQuality = !engine::Quality().HasFineMeshes();
  int budget = isLowQuality ? lowQualityBudget : fullBudget;
  const auto parts = m_CrashEffect->object->All<engine::ParticleSystem>(engine::Scope::Descendants);
  for (const Ref<engine::ParticleSystem>& part : parts) {
    if (part == m_CrashEffect) continue;
    for (const auto& burst : part->settings.bursts) budget -= burst.maxCount;
  }
  m_CrashEffect->settings.maxParticles = std::max(budget, 1);
}

void CivilianCar::Initialize(int id, const TrafficNode& spawnNode, int lane, Vector3 spawnPosition) {
  mId = id;
  mInitialized = true;
  mCurrentLane = lane;
  mOncoming = spawnNode.IsOncoming;
  mTargetNode = spawnNode.nextNode;
  Vector3 direction = mTargetNode->GetLanePosition(lane) - spawnPosition;
  direction.y = 0;
  OwnTransform().SetPositionAndRotation(spawnPosition, engine::LookRotation(direction));
  mLastPosition = OwnTransform().Position();
  mPositionDelta = engine::Vector3Zero;
  constexpr float aimDistance = 5, searchHeight = 5;  // m; the ground is searched from searchHeight above the point
  AimAt(mLastPosition + engine::Normalized(direction) * aimDistance, searchHeight);
  ApplyRandomPaint();
}

void CivilianCar::ApplyRandomPaint() {
  if (m_PaintColors.empty()) return;
  engine::PropertyBlock properties;
  properties.SetColor("_MainColor", m_PaintColors[RandomNorv::RangeWithNewSeed(0, int(m_PaintColors.size()))]);
  for (auto& renderer : m_Paint)
    if (renderer) renderer->SetPropertyBlock(properties);
}

void CivilianCar::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Camera() || m_AlwaysStationary || !mInitialized) return;
  const Vector3 position = OwnTransform().Position();
  mAge += Timers::GameDT();
  mPositionDelta = position - mLastPosition;
  mLastPosition = position;

  const Ref<engine::Camera> camera = race->Camera()->Camera();
  const bool isWithinView = !camera || engine::Distance(camera->object->Transform()->Position(), position) <= camera->farPlane;
  if (isWithinView) Act();
  else if (!IsCrashed()) mRigidBody->Sleep();  // cars that are too far away to be seen wait

  const bool isFarFromPlayer = engine::Distance(position, GameEngine::CarPosition()) > maxDistance;
  if (mAge > minLifetime && isFarFromPlayer) mDead = true;
}

void CivilianCar::Act() {
  switch (mState) {
    case State::Driving: return Drive();
    case State::Panicking: return Panic();
    case State::Stationary: return Idle();
    case State::Crashed: return;  // physics move a wreck
  }
}

// ---- crashes

void CivilianCar::SetCrashedState() {
  if (IsCrashed()) return;
  mState = State::Crashed;
  mRigidBody->SetUseGravity(true);
  mRigidBody->SetTurningMass(0);  // 0: the full mass; with the reduced one, a wreck would sink into the road
  mRigidBody->SetMaxAngularVelocity(40);
  if (m_CrashEffect) m_CrashEffect->Play();
  for (auto& part : m_DeactivateOnCrash)
    if (part) part->SetActive(false);
}

void CivilianCar::SendFlyingB(float torqueMultiplier) {
  SetCrashedState();
  mFlipped = false;
  mTorqueMultiplier = torqueMultiplier;
}

Vector3 CivilianCar::CrashAndComputeImpulse(Vector3 impactVelocity, float magnitude, float upModifier) {
  constexpr float lift = .1f;  // m; lifts the car off the road, where friction would stop it
  constexpr float exaggeration = 2;
  SetCrashedState();
  OwnTransform().SetPosition(OwnTransform().Position() + Vector3(0, lift, 0));
  return (impactVelocity * m_Mass * exaggeration + Vector3(0, m_Mass * upModifier, 0)) * magnitude;
}
void CivilianCar::SendFlying(Vector3 impactVelocity, float magnitude, float upModifier) {
  mRigidBody->AddForce(CrashAndComputeImpulse(impactVelocity, magnitude, upModifier), engine::ForceMode::Impulse);
}
void CivilianCar::SendFlyingFrom(Vector3 sourcePosition, Vector3 impactVelocity, float magnitude, float upModifier) {
  const Vector3 impulse = CrashAndComputeImpulse(impactVelocity, magnitude, upModifier);
  mRigidBody->AddForceAtPosition(impulse, sourcePosition, engine::ForceMode::Impulse);
}

void CivilianCar::AtContactBegin(const engine::Contact& contact) {
  if (!mRigidBody || !contact.object) return;
  const int layer = contact.object->layer;
  if (layer == Layers::EngineWall || layer == Layers::EngineInvisibleWall || layer == Layers::EngineCivilian)
    return SetCrashedState();
  if (layer != Layers::EngineGround) return;

  // Steep ground that touches more than the wheels counts as a wall.
  constexpr float minGroundNormalY = .5f;  // a slope of 60 degrees
  constexpr float wheelHeight = .5f;       // m
  for (const engine::ContactPoint& point : contact.points) {
    const bool isSteep = point.normal.y < minGroundNormalY;
    if (isSteep && OwnTransform().InverseTransformPoint(point.position).y > wheelHeight) return SetCrashedState();
  }
  mOnGround = true;
  mLastGround = contact.object;
}

// The car leaves the ground only if it loses contact with the piece of road that it touched last. Otherwise, it has just moved on
// to the next piece.
void CivilianCar::AtContactEnd(const engine::Contact& contact) {
  if (contact.object == mLastGround) mOnGround = false;
}

void CivilianCar::EachStep() {
  if (!IsCrashed()) return;
  const Vector3 velocity = mRigidBody->Velocity();
  if (!mFlipped && mOnGround) RollOver();
  if (velocity.y > maxRiseSpeed) mRigidBody->SetVelocity({velocity.x, maxRiseSpeed, velocity.z});
}

// Lets a wreck that slides sideways roll over in the direction of its movement: the faster it slides, the faster it rolls. Happens
// only once.
void CivilianCar::RollOver() {
  constexpr float minSidewaysShare = .866f;  // the direction is at least 60 degrees off the car's own
  constexpr float maxSpin = 4;               // rad/s; a car that spins faster doesn't roll over
  const Vector3 angularVelocity = mRigidBody->AngularVelocity();
  const Vector3 localVelocity = OwnTransform().InverseTransformDirection(mRigidBody->Velocity());
  const bool slidesSideways = std::abs(engine::Normalized(localVelocity).x) > minSidewaysShare;
  if (!slidesSideways || std::abs(angularVelocity.y) >= maxSpin) return;

  mFlipped = true;
  Vector3 localAngularVelocity = OwnTransform().InverseTransformDirection(angularVelocity);
  localAngularVelocity.z = -mTorqueMultiplier * localVelocity.x;
  mRigidBody->SetAngularVelocity(OwnTransform().TransformDirection(localAngularVelocity));
}

}  // namespace KovraEngine
