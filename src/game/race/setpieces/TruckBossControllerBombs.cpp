#include "core/DzMath.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3, KovraEngine::TruckBossProjectile;

// ---- volleys

void TruckBossController::RestartAttack() {
  DestroyProjectiles();
  EndVolley();
  mActive = true;
}

// The next volley comes after the same delay as at the start of the race.
void TruckBossController::EndVolley() {
  mProjectilesRemaining = 0;
  mVolleyTimer = m_InitialVolleyDelay;
}

void TruckBossController::Attack(float delta) {
  if (mProjectilesRemaining == 0) StartVolleyIfDue(delta);
  if (mProjectilesRemaining == 0) return;  // no volley is due yet
  mProjectileTimer -= delta;
  if (mProjectileTimer > 0) return;

  --mProjectilesRemaining;
  FireProjectile();
  mProjectileTimer = m_ProjectileInterval.Random();
}

void TruckBossController::StartVolleyIfDue(float delta) {
  mVolleyTimer -= delta;
  if (mVolleyTimer > 0 || !IsPlayerInAttackZone()) return;
  mProjectilesRemaining = RandomNorv::Range(int(m_ProjectilesPerVolley.Min()), int(m_ProjectilesPerVolley.Max()));
  mVolleyTimer = m_VolleyFrequency.Random();
}

// Returns true if the player is behind the truck, neither too close nor too far away.
bool TruckBossController::IsPlayerInAttackZone() const {
  if (!GameEngine::PlayerCar()) return false;
  const Vector3 toTruck = mLaunchOrigin->Transform()->Position() - GameEngine::CarPosition();
  const float distance = engine::Magnitude(toTruck);
  const bool isBehindTruck = engine::Dot(mCar->object->Transform()->Forward(), toTruck) >= 0;
  return isBehindTruck && distance >= m_MinAttackDistance && distance <= m_MaxAttackDistance;
}

// ---- bombs

// Returns how far and in which direction the next bomb is thrown, in m. Zero: it falls straight down.
Vector3 TruckBossController::ComputeThrow() const {
  constexpr float landingFraction = .3f;  // share of the distance to the player after which the bomb lands
  const Vector3 origin = mLaunchOrigin->Transform()->Position();
  const Vector3 playerPosition = GameEngine::CarPosition();
  if (engine::Distance(playerPosition, origin) < m_DropProjectileDistance) return engine::Vector3Zero;

  const Vector3 predictedMovement = DzMath::Horizontal(mPlayerVelocityBuffer.Average()) * m_PlayerAheadPredictionTime;
  const Vector3 toPredictedPosition = playerPosition + predictedMovement - origin;
  const float distance = std::min(engine::Magnitude(toPredictedPosition) * landingFraction, m_MaxProjectileLaunchDistance);
  return engine::Normalized(toPredictedPosition) * distance;
}

// Returns the position on the road at which the next bomb lands.
Vector3 TruckBossController::ComputeTargetPosition() const {
  Vector3 target = mLaunchOrigin->Transform()->Position() + ComputeThrow();
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  float groundHeight = 0;
  if (level && level->TryGetGroundHeightAt(target, groundHeight, {.heightOffset = 10})) target.y = groundHeight;
  return target;
}

void TruckBossController::FireProjectile() {
  const engine::Transform& origin = *mLaunchOrigin->Transform();
  const Ref<TruckBossProjectile> bomb = m_ProjectileTemplate->object->Copy(object)->Get<TruckBossProjectile>();
  bomb->object->Transform()->SetPositionAndRotation(origin.Position(), origin.Rotation());
  bomb->object->SetActive(true);

  const Vector3 target = ComputeTargetPosition();
  bomb->SetTrajectory(origin.Position(), target, engine::Normalized(target - origin.Position()));
  bomb->SetTravelDuration(m_ProjectileDetonationTime);
  bomb->SetDamage(m_ProjectileDamage, m_ProjectileDamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  bomb->Despawned.Add<&TruckBossController::OnProjectileDespawned>(this);
  bomb->Launch();
  mActiveProjectiles.push_back(bomb);
  Data_Audio::sounds().HelicopterMissileFire()->Play(mLaunchOrigin);
}

void TruckBossController::OnProjectileDespawned(Projectile projectile) { std::erase(mActiveProjectiles, projectile); }

void TruckBossController::DestroyProjectiles() {
  for (const Projectile& bomb : std::exchange(mActiveProjectiles, {})) {
    if (!bomb) continue;
    bomb->Despawned.Remove<&TruckBossController::OnProjectileDespawned>(this);
    bomb->object->Destroy();
  }
}
