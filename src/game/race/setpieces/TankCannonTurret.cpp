#include "game/race/setpieces/TankCannonTurret.h"
#include "core/Layers.h"
#include "core/pooling/Pool.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackHawkMissileLaunchEffect.h"
#include "game/race/setpieces/TankCannonTurretWarning.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TankCannonTurret);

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
  constexpr int poolSize = 5;
  mFireTimer = m_FireCooldown;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  if (pool && m_MissileProjectile)
    pool->CreateTemplatePool({.Template = m_MissileProjectile->object->Transform(), .Count = poolSize, .DispatchEvents = true});
  if (DriftCar() && GameEngine::IsInstantiated()) UI::TankCannonTurretWarning::Show(*this);
}

// ---- an attack

void TankCannonTurret::StartAttackSequence() {
  CancelAttack();
  mInAttackSequence = true;
  mFireTimer = m_FireCooldown;
  mBehindPlayerTimer = 0;
}

void TankCannonTurret::CancelAttack() { mCompleted = mHasTargetPosition = mInAttackSequence = false; }

void TankCannonTurret::EndAttack() {
  CancelAttack();
  mCompleted = true;
}

void TankCannonTurret::UpdateState(float dt) {
  if (DriftCar()->IsDead()) return;
  if (mInAttackSequence) CountDown(dt);
  const bool isAimFixed = mInAttackSequence && mFireTimer <= m_AimBufferDuration;
  if (!isAimFixed || !mHasTargetPosition) mHasTargetPosition = FindTarget(mTargetPosition);
  if (mHasTargetPosition) Aim(dt);
}

void TankCannonTurret::CountDown(float dt) {
  constexpr float maxTimeBehindPlayer = 1;  // s behind the player after which a tank stops its attack
  if (mFireTimer <= 0) {
    if (CanFire()) Fire();
    return EndAttack();
  }
  mFireTimer -= dt;
  const bool isTankBehind = DriftCar()->TrackProgress() < GameEngine::PlayerCar()->TrackProgress();
  mBehindPlayerTimer = isTankBehind ? mBehindPlayerTimer + dt : 0;
  if (mBehindPlayerTimer >= maxTimeBehindPlayer) EndAttack();
}

// ---- aiming

// Finds the position on the road at which the player will be when a missile arrives. Returns false if there is no road.
bool TankCannonTurret::FindTarget(Vector3& target) const {
  // First predicts where the player will be in half a second, then aims ahead of this position because of the missile's flight.
  constexpr float predictionTime = .5f;  // s
  const Vector3 predictedMovement = TankGroupController::Instance()->PlayerAverageVelocity() * predictionTime;
  const Vector3 predictedPosition = GameEngine::CarPosition() + predictedMovement;
  constexpr float maxFlightTime = 1;  // s; further away, the lead would get too large
  const float distance = engine::Distance(predictedPosition, m_Muzzle->Position());
  const float flightTime = std::min(distance / m_ProjectileSpeed, maxFlightTime);
  const bool isMoving = engine::SqrMagnitude(predictedMovement) > 0;
  const Vector3 lead =
      isMoving ? engine::Normalized(predictedMovement) * (m_ProjectileLeadDistance * flightTime) : engine::Vector3Zero;

  constexpr float rayStart = 10;    // m above the position
  constexpr float rayLength = 200;  // m
  const engine::RaycastHit ground = engine::Physics::RaycastDown(
      predictedPosition + lead + Vector3(0, rayStart, 0), rayLength, LayerMasks::EngineGround, engine::Triggers::Ignore);
  if (ground) target = ground.point;
  return bool(ground);
}

// Aims at the target: the turret turns on the tank, and the barrel moves up and down on the turret.
void TankCannonTurret::Aim(float dt) {
  const Vector3 aimPoint = mTargetPosition + engine::Vector3Up;  // 1 m above the road
  const Vector3 toTarget = aimPoint - engine::PositionOf(*this);
  const Vector3 direction = object->Parent()->Transform()->InverseTransformDirection(toTarget);
  if (engine::SqrMagnitude(direction) <= .01f) return;
  const float targetYaw = std::atan2(direction.x, direction.z) * engine::Rad2Deg;
  const float targetPitch = -std::atan2(direction.y, std::hypot(direction.x, direction.z)) * engine::Rad2Deg;
  const auto turnTowards = [&](float from, float to) {
    return from + engine::MoveTowards(0, engine::DeltaAngle(from, to), dt * m_BarrelRotationSpeed);
  };
  mTurretYaw = turnTowards(mTurretYaw, targetYaw);
  mTurretPitch = engine::Clamp(turnTowards(mTurretPitch, targetPitch), m_BarrelArcRange.m_Min, m_BarrelArcRange.m_Max);
  object->Transform()->SetLocalEulerAngles({0, mTurretYaw, 0});
  m_BarrelPivot->SetLocalEulerAngles({mTurretPitch, 0, 0});
}

// ---- the shot

// Returns false if the player is too close or has passed the tank, or if there is no road to hit.
bool TankCannonTurret::CanFire() const {
  if (!mHasTargetPosition) return false;
  const Vector3 toPlayer = GameEngine::CarPosition() - engine::PositionOf(*DriftCar());
  const bool isPlayerBehind = engine::Dot(toPlayer, DriftCar()->GetPlanarTrackForward()) <= 0;
  return isPlayerBehind && engine::SqrMagnitude(toPlayer) >= m_MinAttackDistance * m_MinAttackDistance;
}

// Fires the missile, which hits the first obstacle on its way to the target.
void TankCannonTurret::Fire() {
  constexpr int obstacles =
      LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian | LayerMasks::EngineJump;
  const Vector3 origin = m_Muzzle->Position();
  // The ray ends slightly above the road, which would otherwise be the first obstacle.
  const Vector3 toTarget = mTargetPosition + Vector3(0, .1f, 0) - origin;
  const engine::RaycastHit hit = engine::Physics::Raycast(
      origin, engine::Normalized(toTarget), engine::Magnitude(toTarget), obstacles, engine::Triggers::Ignore);
  const Vector3 target = hit ? hit.point : mTargetPosition;

  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  const Ref<BlackHawkMissile> missile = pool
      ? pool->Spawn(m_MissileProjectile)
      : m_MissileProjectile->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
  if (!missile) return;
  missile->SetTrajectory(origin, target, engine::Normalized(target - origin));
  missile->SetTravelDuration(engine::Distance(origin, target) / m_ProjectileSpeed);
  missile->SetDamage(m_MissileDamage, m_MissileDamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  missile->Launch();

  if (m_LaunchEffect) m_LaunchEffect->Play();
  if (m_SmokeEmitter) m_SmokeEmitter->Emit(m_SmokeParticleCount);
  Data_Audio::sounds().HelicopterMissileFire()->Play(object);
}

}  // namespace KovraEngine
