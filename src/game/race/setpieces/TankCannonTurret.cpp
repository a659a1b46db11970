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
#include "game/race/setpieces/PhysicsCache.h"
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

  FIELD(m_MissileProjectile);
  FIELD(m_ProjectileSpeed);
  FIELD(m_ProjectileLeadDistance);
  FIELD(m_MissileDamage);
  FIELD(m_MissileDamageRadius);

  FIELD(m_LaunchEffect);
  FIELD(m_SmokeEmitter);
  FIELD(m_SmokeParticleCount);
}

void TankCannonTurret::OnInitializing() {
  constexpr int missileCount = 5;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  if (pool)
    pool->CreateTemplatePool({.Template = m_MissileProjectile->object->Transform(), .Count = missileCount, .DispatchEvents = true});
  if (DriftCar() && GameEngine::IsInstantiated()) UI::TankCannonTurretWarning::Show(*this);
}

// ---- an attack

void TankCannonTurret::StartAttackSequence() {
  mAttack = Attack::Running;
  mFireTimer = m_FireCooldown;
  mBehindPlayerTimer = 0;
}

void TankCannonTurret::UpdateState(float dt) {
  if (DriftCar()->IsDead()) return;
  if (mAttack == Attack::Running) CountDown(dt);
  const bool isAimFixed = mAttack == Attack::Running && mFireTimer <= m_AimBufferDuration;
  if (!isAimFixed || !mTargetPosition) mTargetPosition = FindTarget();
  if (mTargetPosition) Aim(*mTargetPosition, dt);
}

void TankCannonTurret::CountDown(float dt) {
  constexpr float maxTimeBehindPlayer = 1;  // s behind the player after which a tank stops its attack
  if (mFireTimer <= 0) {
    if (mTargetPosition && IsPlayerInReach()) Fire(*mTargetPosition);
    mAttack = Attack::Completed;
    return;
  }
  mFireTimer -= dt;
  const bool isTankBehind = DriftCar()->TrackProgress() < GameEngine::PlayerCar()->TrackProgress();
  mBehindPlayerTimer = isTankBehind ? mBehindPlayerTimer + dt : 0;
  if (mBehindPlayerTimer >= maxTimeBehindPlayer) mAttack = Attack::Completed;
}

// ---- aiming

// Returns the position on the road at which the player will be when a missile arrives, if there is a road.
std::optional<Vector3> TankCannonTurret::FindTarget() const {
  // First predicts where the player will be in half a second, then aims ahead of this position because of the missile's flight.
  constexpr float predictionTime = .5f;  // s
  const Vector3 predictedMovement = TankGroupController::Instance()->PlayerAverageVelocity() * predictionTime;
  const Vector3 predictedPosition = GameEngine::CarPosition() + predictedMovement;
  constexpr float maxFlightTime = 1;  // s; further away, the lead would get too large
  const float distance = engine::Distance(predictedPosition, m_Muzzle->Position());
  const float flightTime = std::min(distance / m_ProjectileSpeed, maxFlightTime);
  const Vector3 lead = engine::Normalized(predictedMovement) * (m_ProjectileLeadDistance * flightTime);

  constexpr float rayLength = 200;  // m
  const engine::RaycastHit ground = FindNearestGround(predictedPosition + lead, rayLength);
  if (!ground) return {};
  return ground.point;
}

// Aims at the target: the turret turns on the tank, and the barrel moves up and down on the turret.
void TankCannonTurret::Aim(Vector3 target, float dt) {
  const Vector3 aimPoint = target + engine::Vector3Up;  // 1 m above the road
  const Vector3 toTarget = aimPoint - engine::PositionOf(*this);
  const Vector3 direction = object->Parent()->Transform()->InverseTransformDirection(toTarget);
  if (engine::SqrMagnitude(direction) <= .01f) return;  // the target is at the turret, so there is no direction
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

// Returns false if the player is too close, or has passed the tank.
bool TankCannonTurret::IsPlayerInReach() const {
  const Vector3 toPlayer = GameEngine::CarPosition() - engine::PositionOf(*DriftCar());
  const bool isPlayerBehind = engine::Dot(toPlayer, DriftCar()->GetPlanarTrackForward()) <= 0;
  return isPlayerBehind && engine::SqrMagnitude(toPlayer) >= m_MinAttackDistance * m_MinAttackDistance;
}

// Returns the first obstacle on a missile's way to its target, or the target itself.
static Vector3 FindImpact(Vector3 muzzle, Vector3 target) {
  constexpr int obstacles =
      LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian | LayerMasks::EngineJump;
  constexpr float heightAboveRoad = .1f;  // m; otherwise the ray could hit the road just before the target
  const Vector3 ray = target + Vector3(0, heightAboveRoad, 0) - muzzle;
  const engine::RaycastHit obstacle =
      engine::Physics::Raycast(muzzle, engine::Normalized(ray), engine::Magnitude(ray), obstacles, engine::Triggers::Ignore);
  return obstacle ? obstacle.point : target;
}

void TankCannonTurret::Fire(Vector3 target) {
  const Vector3 muzzle = m_Muzzle->Position();
  const Vector3 impact = FindImpact(muzzle, target);
  const Ref<BlackHawkMissile> missile = SpawnMissile();
  if (!missile) return;
  missile->SetTrajectory(muzzle, impact, engine::Normalized(impact - muzzle));
  missile->SetTravelDuration(engine::Distance(muzzle, impact) / m_ProjectileSpeed);
  missile->SetDamage(m_MissileDamage, m_MissileDamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  missile->Launch();

  m_LaunchEffect->Play();
  m_SmokeEmitter->Emit(m_SmokeParticleCount);
  Data_Audio::sounds().HelicopterMissileFire()->Play(object);
}

// Takes a missile from the race's pool, or creates one if there is no pool.
Ref<BlackHawkMissile> TankCannonTurret::SpawnMissile() const {
  if (const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool()) return pool->Spawn(m_MissileProjectile);
  return m_MissileProjectile->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
}

}  // namespace KovraEngine
