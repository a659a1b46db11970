#include "game/race/setpieces/TruckBossProjectile.h"
#include "core/DzMath.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/SmashableObject.h"
#include "game/vehicle/physics/CarCollisionForceModifier.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TruckBossProjectile);

void TruckBossProjectile::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_RigidBody);
  FIELD(m_LaunchAngle);
  FIELD(m_ContinousPlanarForce);

  FIELD(m_Flash);
  FIELD(m_DetonationFlashStart);
  FIELD(m_DetonationFlashSpeed);
  FIELD(m_Marker);

  FIELD(m_CollisionMask);
  FIELD(explosionTemplate);
  FIELD(m_ShakeMultiplier);
}

void TruckBossProjectile::AtCreation() {
  FormationAttackProjectile::AtCreation();
  constexpr float maxSpin = 7;  // rad/s
  m_RigidBody->SetKinematic(true);
  m_RigidBody->SetMaxAngularVelocity(maxSpin);
  Ref<CarCollisionForceModifier> modifier = object->Get<CarCollisionForceModifier>();
  if (!modifier) modifier = object->Add<CarCollisionForceModifier>();
  modifier->CollisionEnter.Add<&TruckBossProjectile::OnCarCollision>(this);

  mFlashScale = m_Flash->LocalScale();
  m_Flash->object->SetActive(false);
  m_Marker->object->SetActive(false);
}

void TruckBossProjectile::EachFrame() {
  if (!mLaunched) return;
  const float fuseProgress = GetFlightProgress();
  if (fuseProgress >= 1) return Explode(object->Transform()->Position());
  if (mArmed) UpdateFlash(fuseProgress);
  else if (fuseProgress >= m_DetonationFlashStart) StartFlashing();

  const Vector3 direction = engine::Normalized(DzMath::Horizontal(m_RigidBody->Velocity()));
  m_RigidBody->AddForce(direction * m_ContinousPlanarForce, engine::ForceMode::Acceleration);
  AlignMarker();
}

// ---- the throw

void TruckBossProjectile::SetTrajectory(Vector3 /*origin*/, Vector3 destination, Vector3 /*forward*/) {
  ThrowIfLaunched();
  mPositionTarget = destination;
}

void TruckBossProjectile::Launch() {
  constexpr float spin = 100;  // impulse
  mLaunched = true;
  mLaunchTime = Timers::GameTime();
  m_RigidBody->SetKinematic(false);
  m_RigidBody->WakeUp();
  // SmashableObject would otherwise put the bomb's body to sleep again.
  if (const Ref<SmashableObject> smashable = object->Get<SmashableObject>()) smashable->WakeRB(mDuration);
  m_RigidBody->SetVelocity(ComputeLaunchVelocity());
  m_RigidBody->AddTorque(engine::Random::OnUnitSphere() * spin, engine::ForceMode::Impulse);

  m_Marker->DamageRadius = mDamageRadius;
  m_Marker->object->SetActive(true);
  AlignMarker();
}

// Returns the velocity with which the bomb lands at the target. In the time t = distance / (speed · cos angle), it falls by ½·g·t²
// below the straight line along which it is launched. The equation is solved for the speed.
Vector3 TruckBossProjectile::ComputeLaunchVelocity() const {
  const Vector3 position = object->Transform()->Position();
  const Vector3 toTarget = DzMath::Horizontal(mPositionTarget - position);
  const float distance = engine::Magnitude(toTarget);
  const float angle = m_LaunchAngle * engine::Deg2Rad;
  const float minFallHeight = .1f * distance + .01f;  // the bomb can't reach a target above the line along which it is launched
  const float fallHeight = std::max(position.y - mPositionTarget.y + distance * std::tan(angle), minFallHeight);
  const float speed = std::sqrt(.5f * -engine::Physics::Gravity.y * distance * distance / fallHeight) / std::cos(angle);
  const Vector3 velocity(0, speed * std::sin(angle), speed * std::cos(angle));
  return distance > .01f ? engine::LookRotation(toTarget) * velocity : velocity;
}

// ---- the warning before the explosion

void TruckBossProjectile::StartFlashing() {
  mArmed = true;
  m_Flash->object->SetActive(true);
  m_Marker->SetCurrentState(Gameplay::FormationAttackTargetMarker::State::LockedOn);
}

// The light shrinks during each flash, and each begins with a beep. They follow each other faster and faster.
void TruckBossProjectile::UpdateFlash(float fuseProgress) {
  constexpr float initialRate = 4;   // flashes per second
  constexpr float shrinkage = .85f;  // share of its size that the light loses during a flash
  const float flashingProgress = std::max(fuseProgress - m_DetonationFlashStart, 0.f) / (1 - m_DetonationFlashStart);  // 0 to 1
  const float rateFactor = m_DetonationFlashSpeed * flashingProgress + 1;
  const int previousFlashes = int(mFlashPhase);
  mFlashPhase += rateFactor * initialRate * Timers::GameDT();
  if (int(mFlashPhase) > previousFlashes) Data_Audio::sounds().HelicopterMissileTracking()->Play(object);
  const float progress = mFlashPhase - std::floor(mFlashPhase);  // progress of the current flash, 0 to 1
  m_Flash->SetLocalScale(mFlashScale * (1 - shrinkage * progress));
}

// Keeps the marker flat on the road below, however the bomb rotates.
void TruckBossProjectile::AlignMarker() {
  Vector3 position = object->Transform()->Position();
  const Ref<LevelController> level = GameEngine::IsInstantiated() ? GameEngine::Instance()->Level() : nullptr;
  float groundHeight = 0;
  const bool hasGround = level && level->TryGetGroundHeightAt(position, groundHeight, {.heightOffset = 2});
  position.y = hasGround ? groundHeight : mPositionTarget.y;
  m_Marker->object->Transform()->SetPositionAndRotation(position, /*rotation=*/{1, 0, 0, 0});
}

// ---- collisions

void TruckBossProjectile::AtContactBegin(const engine::Contact& contact) {
  if (!mLaunched || !contact.object) return;
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (player && contact.object == player->object) return;  // the player's car knocks it away
  if (m_CollisionMask & (1 << contact.object->layer)) Explode(object->Transform()->Position());
}

// Knocks the bomb away to the side of the car on which it lies. Afterwards the car passes through the bomb, so it is knocked away
// only once.
void TruckBossProjectile::OnCarCollision(const engine::Contact&, Ref<DriftCar> car, Ref<engine::RigidBody> carRigidBody) {
  constexpr float knockSpeed = 18;       // the bomb's speed to the side, in m/s
  constexpr float upwardShare = .25f;    // the bomb's upward speed, as a share of knockSpeed
  constexpr float remainingSpeed = .8f;  // share of the car's speed
  constexpr float pushToTheLeft = 10;    // impulse on the car; to the left even if the bomb lies there
  const Vector3 position = object->Transform()->Position();
  carRigidBody->SetVelocity(carRigidBody->Velocity() * remainingSpeed);
  const Vector3 left = engine::Cross(engine::Normalized(DzMath::Horizontal(carRigidBody->Velocity())), engine::Vector3Up);
  carRigidBody->AddForceAtPosition(left * pushToTheLeft, position, engine::ForceMode::Impulse);

  const float distanceToLeft = engine::Dot(position - car->object->Transform()->Position(), left);  // m from the car to the bomb
  const Vector3 knockAside = left * std::copysign(knockSpeed, distanceToLeft);
  m_RigidBody->AddForce(knockAside + Vector3(0, knockSpeed * upwardShare, 0), engine::ForceMode::VelocityChange);

  for (const Ref<engine::Collider>& ownCollider : object->All<engine::Collider>())
    for (const Ref<engine::Collider>& carCollider : car->Colliders())
      if (carCollider) engine::Physics::IgnoreCollision(ownCollider, carCollider);
}

// ---- the explosion

void TruckBossProjectile::Explode(Vector3 point) {
  constexpr float shakeAmplitude = .75f;
  if (PyrotechnicsManager::IsInstantiated()) {
    const Ref<Explosion> explosion = PyrotechnicsManager::Instance()->CreateExplosion(
        explosionTemplate, point, {.Damage = mDamage, .DamageRadius = mDamageRadius, .Shake = false, .Lifespan = 2});
    const Ref<DriftCar> player = GameEngine::PlayerCar();  // the source of the sound, since the explosion may be far away
    if (player || explosion) Data_Audio::sounds().HelicopterMissileExplode()->Play(player ? player->object : explosion->object);
  }
  if (GameEngine::IsWorldPointVisible(point)) CarCamera::Explosion(m_ShakeMultiplier * shakeAmplitude);
  Exploded(this, point);
  Despawn();
}

}  // namespace KovraEngine
