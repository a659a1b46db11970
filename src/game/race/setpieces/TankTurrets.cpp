/*
 * Implements a tank's cannon and its rocket launcher, which enter the TankGroupController's list
 * while they are enabled. The controller starts and cancels attacks and calls UpdateState to
 * advance them; a turret reports the end of its attack through mCompleted. The cannon counts down,
 * follows the player's predicted position, fixes it shortly before the shot and then fires one
 * missile at it. The rocket launcher leaves its launches to a TankRocketAttackController on the
 * same object and only turns itself.
 */
#include "game/race/setpieces/TankTurrets.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "core/pooling/Pool.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TankCannonTurret);
REGISTER(TankRocketTurret);
REGISTER(TankRocketAttackController);

void TankTurretBase::AtEnable() {
  if (TankGroupController::IsInstantiated()) TankGroupController::Instance()->Register(this);
}
void TankTurretBase::AtDisable() {
  if (TankGroupController::IsInstantiated()) TankGroupController::Instance()->Deregister(this);
}

// ---- cannon

void TankCannonTurret::Declare(engine::Declaration& d) {
  VehicleAddon::Declare(d);
  FIELD(m_FireCooldown);
  FIELD(m_AimBufferDuration);
  FIELD(m_MinAttackDistance);
  FIELD(m_BarrelPivot);
  FIELD(m_BarrelArcRange);
  FIELD(m_BarrelRotationSpeed);
  FIELD(m_Muzzle);
  OPTIONAL(m_LaunchEffect);
  OPTIONAL(m_SmokeEmitter);
  FIELD(m_SmokeParticleCount);
  FIELD(m_MissileProjectile);
  FIELD(m_ProjectileSpeed);
  FIELD(m_ProjectileLeadDistance);
  FIELD(m_MissileDamage);
  FIELD(m_MissileDamageRadius);
}

void TankCannonTurret::OnInitializing() {
  mFireTimer = m_FireCooldown;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  // Prepares five missiles for Fire, which copies the template instead if the race has no pool.
  if (pool && m_MissileProjectile)
    pool->CreateTemplatePool({.Template = m_MissileProjectile->object->Transform(), .Count = 5, .DispatchEvents = true});
  if (DriftCar() && GameEngine::IsInstantiated()) UI::TankCannonTurretWarning::Show(*this);
}

void TankCannonTurret::StartAttackSequence() {
  // Clears the result and the target of the previous attack, so that this one has to find its own
  // target.
  CancelAttack();
  mInAttackSequence = true;
  mFireTimer = m_FireCooldown;
  mBehindPlayerTimer = 0;
}
// Leaves mCompleted false, whereas EndAttack sets it to true: this tells a cancelled attack from a
// finished one.
void TankCannonTurret::CancelAttack() { mCompleted = mHasTargetPosition = mInAttackSequence = false; }
void TankCannonTurret::EndAttack() {
  mCompleted = true;
  mHasTargetPosition = mInAttackSequence = false;
}

void TankCannonTurret::UpdateState(float dt) {
  if (DriftCar()->IsDead()) return;
  // Must run before the target is updated, so that a shot goes to the position fixed in earlier
  // frames and not to a new one.
  if (mInAttackSequence) CountDown(dt);
  // With a buffer of .1 s, the target follows the player until the timer is at .1 and then stays
  // put. If no road was found, the search goes on even within the buffer. Between attacks the
  // target is always updated, so the cannon keeps tracking.
  if (!mHasTargetPosition || !mInAttackSequence || mFireTimer > m_AimBufferDuration)
    mHasTargetPosition = FindTarget(mTargetPosition);
  if (mHasTargetPosition) Aim(dt);
}
void TankCannonTurret::CountDown(float dt) {
  // Tested before the timer is reduced, so the shot falls in the update after the one that reaches
  // zero. The attack ends here even if CanFire refuses the shot.
  if (mFireTimer <= 0) {
    if (CanFire()) Fire();
    return EndAttack();
  }
  mFireTimer -= dt;
  // Measures uninterrupted time: a tank that is behind for .6 s and then gets ahead again starts
  // over at 0. After a full second behind, the attack ends without a shot.
  mBehindPlayerTimer = DriftCar()->TrackProgress() < GameEngine::PlayerCar()->TrackProgress() ? mBehindPlayerTimer + dt : 0;
  if (mBehindPlayerTimer >= 1) EndAttack();
}

// The turret turns on the tank; the barrel moves up and down on the turret.
void TankCannonTurret::Aim(float dt) {
  // Measured in the parent's space, because the yaw set below is a local angle, with 0 along the
  // parent's forward axis. The cannon aims 1 m above the road.
  const Vector3 direction =
      object->Parent()->Transform()->InverseTransformDirection(mTargetPosition + engine::Vector3Up - engine::PositionOf(*this));
  if (engine::SqrMagnitude(direction) <= .01f) return;
  const auto turnTowards = [&](float from, float to) {
    // DeltaAngle takes the shorter way round: from 170 to -170 degrees is a turn of 20, not of
    // -340. At 6 degrees per second, a frame of 1/60 s turns by at most .1 degrees.
    return from + engine::MoveTowards(0, engine::DeltaAngle(from, to), dt * m_BarrelRotationSpeed);
  };
  mTurretYaw = turnTowards(mTurretYaw, std::atan2(direction.x, direction.z) * engine::Rad2Deg);
  // The sign is reversed because positive pitch points down: a target 20 degrees above the
  // barrel's pivot plane needs -20. Clamping the stored angle keeps it from running past the
  // barrel's limits.
  mTurretPitch =
      engine::Clamp(turnTowards(mTurretPitch, -std::atan2(direction.y, std::hypot(direction.x, direction.z)) * engine::Rad2Deg),
          m_BarrelArcRange.m_Min, m_BarrelArcRange.m_Max);
  object->Transform()->SetLocalEulerAngles({0, mTurretYaw, 0});
  m_BarrelPivot->SetLocalEulerAngles({mTurretPitch, 0, 0});
}

// False if the player is too close, or has passed the tank.
bool TankCannonTurret::CanFire() const {
  if (!mHasTargetPosition) return false;
  const Vector3 toPlayer = GameEngine::CarPosition() - engine::PositionOf(*DriftCar());
  // Compares squares, which needs no root: a minimum of 10 m becomes 100. The dot product is
  // positive once the player is further along the track than the tank, and then the cannon holds
  // its fire.
  return engine::SqrMagnitude(toPlayer) >= m_MinAttackDistance * m_MinAttackDistance &&
      engine::Dot(toPlayer, DriftCar()->GetPlanarTrackForward()) <= 0;
}

// Finds the position on the road at which the player will be when a missile arrives.
bool TankCannonTurret::FindTarget(Vector3& target) const {
  // Half the velocity is the way covered in half a second. At 40 m/s that is 20 m; if the muzzle
  // is 60 m from there, a missile at 120 m/s flies for .5 s, which adds a lead of 25 m at 50 m per
  // second of flight. Clamp01 limits the lead to one second's worth.
  const Vector3 halfVelocity = TankGroupController::Instance()->PlayerAverageVelocity() / 2.f,
                predictedPosition = GameEngine::CarPosition() + halfVelocity;
  const float flightTime = engine::Clamp01(engine::Distance(predictedPosition, m_Muzzle->Position()) / m_ProjectileSpeed);
  // A player at rest has no direction to normalize, so the lead is zero then.
  const Vector3 leadPosition = predictedPosition +
      (engine::SqrMagnitude(halfVelocity) > 0 ? engine::Normalized(halfVelocity) * (m_ProjectileLeadDistance * flightTime)
                                              : engine::Vector3Zero);
  // Starting above the position lets the ray also find a road that rises ahead of the player.
  constexpr float rayStart = 10, rayLength = 200;  // m above the position; m
  const engine::RaycastHit ground = engine::Physics::RaycastDown(
      leadPosition + Vector3(0, rayStart, 0), rayLength, LayerMasks::EngineGround, engine::Triggers::Ignore);
  // Without a hit, target keeps its old value, so callers must go by the returned flag.
  if (ground) target = ground.point;
  return bool(ground);
}

void TankCannonTurret::Fire() {
  constexpr int obstacles =
      LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian | LayerMasks::EngineJump;
  // The ray ends .1 m above the road, as it could otherwise hit the ground just before the target.
  const Vector3 origin = m_Muzzle->Position(), toTarget = mTargetPosition + Vector3(0, .1f, 0) - origin;
  const engine::RaycastHit hit = engine::Physics::Raycast(
      origin, engine::Normalized(toTarget), engine::Magnitude(toTarget), obstacles, engine::Triggers::Ignore);
  const Vector3 target = hit ? hit.point : mTargetPosition;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  const Ref<BlackHawkMissile> missile = pool
      ? pool->Spawn(m_MissileProjectile)
      : m_MissileProjectile->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
  if (!missile) return;
  missile->SetTrajectory(origin, target, engine::Normalized(target - origin));
  // Derived from the shortened path, so the average speed stays the same when an obstacle is in
  // the way: 60 m take .5 s at 120 m/s.
  missile->SetTravelDuration(engine::Distance(origin, target) / m_ProjectileSpeed);
  missile->SetDamage(m_MissileDamage, m_MissileDamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  missile->Launch();
  if (m_LaunchEffect) m_LaunchEffect->Play();
  if (m_SmokeEmitter) m_SmokeEmitter->Emit(m_SmokeParticleCount);
  Data_Audio::sounds().HelicopterMissileFire()->Play(object);
}

// ---- rockets

void TankRocketAttackController::Declare(engine::Declaration& d) {
  BlackHawkAttackController::Declare(d);
  OPTIONAL(m_SmokeEmitter);
  FIELD(m_SmokeParticlesPerLaunch);
}
void TankRocketAttackController::OnProjectileLaunched(Projectile projectile) {
  BlackHawkAttackController::OnProjectileLaunched(projectile);
  if (m_SmokeEmitter) m_SmokeEmitter->Emit(m_SmokeParticlesPerLaunch);
}

void TankRocketTurret::Declare(engine::Declaration& d) {
  VehicleAddon::Declare(d);
  FIELD(m_Pitch);
  FIELD(m_RotationSpeed);
}
void TankRocketTurret::OnAwake() { mAttackController = object->Get<TankRocketAttackController>(); }
void TankRocketTurret::StartAttackSequence() {
  mCompleted = false;
  mInAttackSequence = true;
  mAttackController->GotoFirstSequence();
}
void TankRocketTurret::CancelAttack() {
  // Stops the launches as well, since resetting the flags alone wouldn't reach the attack
  // controller.
  mAttackController->StopSequenceImmediately();
  mCompleted = mInAttackSequence = false;
}

// The attack is also over if there was no target left, for example in a tunnel.
void TankRocketTurret::UpdateState(float dt) {
  // Unlike the cannon's EndAttack, this leaves mInAttackSequence set; CancelAttack clears it.
  if (mInAttackSequence && mAttackController->IsOver()) mCompleted = true;
  const Vector3 toPlayer = GameEngine::CarPosition() - engine::PositionOf(*this);
  if (engine::SqrMagnitude(toPlayer) <= .01f) return;
  const float yaw = std::atan2(toPlayer.x, toPlayer.z) * engine::Rad2Deg;
  // Covers a share of the remaining turn, limited to all of it, so a long frame can't overshoot
  // the player.
  object->Transform()->SetRotation(
      engine::Slerp(object->Transform()->Rotation(), engine::Euler(m_Pitch, yaw, 0), engine::Clamp01(dt * m_RotationSpeed)));
}

}  // namespace KovraEngine
