#include "game/race/setpieces/TruckBossController.h"
#include "core/DzMath.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossDamage.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::AISteering, KovraEngine::DriftCar;

REGISTER(TruckBossController);

void TruckBossController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_AIParity);
  FIELD(m_ManagePosition);
  FIELD(m_AheadDistance);
  FIELD(m_ProjectileTemplate);
  FIELD(m_DropProjectileDistance);
  FIELD(m_MinAttackDistance);
  FIELD(m_MaxAttackDistance);
  FIELD(m_PlayerAheadPredictionTime);
  FIELD(m_MaxProjectileLaunchDistance);
  FIELD(m_InitialVolleyDelay);
  FIELD(m_VolleyFrequency);
  FIELD(m_ProjectilesPerVolley);
  FIELD(m_ProjectileInterval);
  FIELD(m_ProjectileDetonationTime);
  FIELD(m_ProjectileDamage);
  FIELD(m_ProjectileDamageRadius);
}

void TruckBossController::AtCreation() {
  GameEvents::EngineStateChanged.Add<&TruckBossController::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Add<&TruckBossController::OnPlayerRespawned>(this);
}

void TruckBossController::AtDestruction() {
  DestroyProjectiles();
  Unbind();
}

// ---- the truck

void TruckBossController::Bind(Ref<DriftCar> car) {
  Unbind();
  mCar = car;
  car->Crashed.Add<&TruckBossController::OnTruckCrashed>(this);
  car->AIParityValue = m_AIParity;
  // At first, the truck speeds away from the player, as targets of takedowns do after a hit.
  car->takedownEvasionStrength = 8;  // eight times the usual
  car->takedownEvasionTimer = 30;    // s
  car->Handling()->SetSpeed(/*speedRatio=*/1);
  mLaunchOrigin = car->object->Child(launchOriginName);
  if (!mLaunchOrigin) mLaunchOrigin = CreateLaunchOrigin(*car);
  mLaunchOrigin->Transform()->SetLocalEulerAngles({0, 180, 0});
  car->object->SetActive(true);

  if (const Ref<TruckBossDamage> damage = object->Get<TruckBossDamage>()) damage->SetTruck(car);
  if (m_ManagePosition) MoveAhead(m_AheadDistance);
  if (GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running) RestartAttack();
}

Ref<SceneObject> TruckBossController::CreateLaunchOrigin(const DriftCar& truck) {
  const Vector3 offset(0, 2, -10.5f);  // m, behind the tail
  const Ref<SceneObject> origin = SceneObject::Create(launchOriginName, truck.object);
  origin->Transform()->SetLocalPosition(offset);
  return origin;
}

void TruckBossController::Unbind() {
  if (mCar) mCar->Crashed.Remove<&TruckBossController::OnTruckCrashed>(this);
  mCar = nullptr;
  mActive = false;
}

bool TruckBossController::IsTruckDead() const { return mCar && mCar->isTakedownTarget && mCar->IsDead(); }

// Places the truck on the player's path, facing along the road.
void TruckBossController::MoveAhead(float distance) {
  // The truck is placed above the road and then lowered onto it, since the road's exact height isn't known.
  constexpr float dropHeight = 10, maxFall = 100;  // m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  engine::Transform& transform = *mCar->object->Transform();
  // All tracks run along z. This estimate is replaced if the driving line is known.
  Vector3 position = player->object->Transform()->Position() + Vector3(0, 0, distance);
  AISteering::AheadPointData aheadPoint;
  if (player->Navigator() && player->Navigator()->TryFindPointAheadOnSteeringPath(distance, aheadPoint)) {
    const float speed = mCar->Handling()->VelocityMagnitude();
    position = aheadPoint.Position;
    transform.SetRotation(engine::LookRotation(aheadPoint.Forward));
    mCar->Handling()->SetVelocity(aheadPoint.Forward * speed);
  }
  transform.SetPosition(position + Vector3(0, dropHeight, 0));
  mCar->Handling()->SnapToGround(maxFall);
  mCar->collectInitialSteeringNodes();
}

// Moves the truck ahead again if the player has left it far behind, for example because the truck was stuck.
void TruckBossController::MoveAheadIfPassed() {
  constexpr float maxDistanceBehind = 150;  // m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!m_ManagePosition || !player) return;
  const Vector3 toPlayer = player->object->Transform()->Position() - mCar->object->Transform()->Position();
  const bool isAheadOfPlayer = engine::Dot(toPlayer, player->GetPlanarTrackForward()) < 0;
  if (isAheadOfPlayer || engine::Magnitude(toPlayer) < maxDistanceBehind) return;

  mCar->vehicle->ResetCrash();
  if (mCar->Navigator()) mCar->Navigator()->ResetLTP();  // steers straight ahead at first
  MoveAhead(m_AheadDistance);
  mCar->Handling()->Reset(/*speedRatio=*/.25f);
}

void TruckBossController::OnTruckCrashed(Ref<DriftCar> car) {
  const bool isDefeated = car->isTakedownTarget && car->DidGetTakenDown;
  if (isDefeated) mActive = false;
  else WaitForVolley();  // the truck crashed without the player's help, so it comes back and attacks again
}

// ---- attacks

void TruckBossController::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  if (IsTruckDead()) return;
  const auto [from, to] = event;
  if (to == running && from != paused) return RestartAttack();
  const bool isInterrupted = to == raceIntro || (from == running && to != paused);
  if (!isInterrupted) return;
  mActive = false;
  DestroyProjectiles();
}

void TruckBossController::OnPlayerRespawned(Vector3) {
  if (!mActive || !mCar || IsTruckDead()) return;
  if (m_ManagePosition) MoveAhead(m_AheadDistance * .5f);  // closer than at the start, so that the player catches up sooner
  RestartAttack();
}

void TruckBossController::RestartAttack() {
  DestroyProjectiles();
  mActive = true;
  WaitForVolley();
}

// Ends the current volley. The next one comes after the same delay as at the start of the race.
void TruckBossController::WaitForVolley() {
  mProjectilesRemaining = 0;
  mVolleyTimer = m_InitialVolleyDelay;
}

void TruckBossController::EachFrame() {
  if (!mActive || !mCar || !mCar->object->IsActive() || IsTruckDead()) return;
  if (const Ref<DriftCar> player = GameEngine::PlayerCar()) mPlayerVelocityBuffer.Add(player->Handling()->velocity());
  MoveAheadIfPassed();
  Attack(Timers::GameDT());
}

void TruckBossController::Attack(float delta) {
  if (mProjectilesRemaining < 1) StartVolleyIfDue(delta);
  if (mProjectilesRemaining < 1) return;  // no volley is due yet
  mProjectileTimer -= delta;
  if (mProjectileTimer > 0) return;

  --mProjectilesRemaining;
  FireProjectile();
  mProjectileTimer = m_ProjectileInterval.Random();
}

void TruckBossController::StartVolleyIfDue(float delta) {
  mVolleyTimer -= delta;
  if (mVolleyTimer > 0 || !IsPlayerInAttackZone()) return;
  // The maximum is exclusive.
  mProjectilesRemaining = RandomNorv::Range(int(m_ProjectilesPerVolley.Min()), int(m_ProjectilesPerVolley.Max()));
  mVolleyTimer = m_VolleyFrequency.Random();  // a time in s, in spite of the name
}

// Returns true if the player is behind the truck, neither too close nor too far away.
bool TruckBossController::IsPlayerInAttackZone() const {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return false;
  const Vector3 toTruck = mLaunchOrigin->Transform()->Position() - player->object->Transform()->Position();
  const float distance = engine::Magnitude(toTruck);
  const bool isBehindTruck = engine::Dot(mCar->object->Transform()->Forward(), toTruck) >= 0;
  return isBehindTruck && distance >= m_MinAttackDistance && distance <= m_MaxAttackDistance;
}

// ---- bombs

// Returns the position on the road at which the next bomb lands.
Vector3 TruckBossController::ComputeTargetPosition() const {
  constexpr float landingFraction = .3f;  // share of the distance to the player after which the bomb lands; it rolls on from there
  const Vector3 origin = mLaunchOrigin->Transform()->Position();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 playerPosition = player ? player->object->Transform()->Position() : origin;
  Vector3 target = origin;
  if (engine::Distance(playerPosition, origin) >= m_DropProjectileDistance) {
    const Vector3 predictedMovement = DzMath::Horizontal(mPlayerVelocityBuffer.Average()) * m_PlayerAheadPredictionTime;
    const Vector3 toPredictedPosition = playerPosition + predictedMovement - origin;
    const float distance = std::min(engine::Magnitude(toPredictedPosition) * landingFraction, m_MaxProjectileLaunchDistance);
    target += engine::Normalized(toPredictedPosition) * distance;
  }
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  float ground = 0;
  if (level && level->TryGetGroundHeightAt(target, ground, {.heightOffset = 10})) target.y = ground;
  return target;
}

void TruckBossController::FireProjectile() {
  if (!m_ProjectileTemplate) return;
  const engine::Transform& origin = *mLaunchOrigin->Transform();
  const Ref<KovraEngine::TruckBossProjectile> bomb =
      m_ProjectileTemplate->object->Copy(object)->Get<KovraEngine::TruckBossProjectile>();
  bomb->object->Transform()->SetPositionAndRotation(origin.Position(), origin.Rotation());
  bomb->object->SetActive(true);
  const Vector3 target = ComputeTargetPosition();
  bomb->Despawned.Add<&TruckBossController::OnProjectileDespawned>(this);
  bomb->SetTrajectory(origin.Position(), target, engine::Normalized(target - origin.Position()));
  bomb->SetTravelDuration(m_ProjectileDetonationTime);
  bomb->SetDamage(m_ProjectileDamage, m_ProjectileDamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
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
