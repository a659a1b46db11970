#include "game/race/setpieces/TruckBossController.h"
#include "core/DzMath.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossDamage.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::AISteering, KovraEngine::DriftCar;

REGISTER(TruckBossController);
REGISTER(TruckBossSpawner);
REGISTER(TruckBossAttackController);

static const char* const launchOriginName = "ProjectileLaunchOrigin";
static constexpr float maxDistanceBehind = 150;             // m
static constexpr Vector3 launchOriginOffset(0, 2, -10.5f);  // behind the tail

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
  GameEvents::EngineStateChanged.Remove<&TruckBossController::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Remove<&TruckBossController::OnPlayerRespawned>(this);
  Unbind();
}

// ---- the truck

void TruckBossController::Bind(Ref<DriftCar> car) {
  Unbind();
  mCar = car;
  car->Crashed.Add<&TruckBossController::OnTruckCrashed>(this);
  car->AIParityValue = m_AIParity;
  // At first, the truck speeds away from the player.
  car->takedownEvasionStrength = 8;
  car->takedownEvasionTimer = 30;
  car->Handling()->SetSpeed(1);
  mLaunchOrigin = car->object->Child(launchOriginName);
  if (!mLaunchOrigin) mLaunchOrigin = SceneObject::Create(launchOriginName, car->object);
  mLaunchOrigin->Transform()->SetLocalPosition(launchOriginOffset);
  mLaunchOrigin->Transform()->SetLocalEulerAngles({0, 180, 0});
  car->object->SetActive(true);
  if (const Ref<TruckBossDamage> damage = object->Get<TruckBossDamage>()) damage->SetTruck(car);
  if (m_ManagePosition) MoveAhead(m_AheadDistance);
  if (GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running) RestartAttack();
}
void TruckBossController::Unbind() {
  if (mCar) mCar->Crashed.Remove<&TruckBossController::OnTruckCrashed>(this);
  mCar = nullptr;
  mActive = false;
}
bool TruckBossController::IsTruckDead() const { return mCar && mCar->isTakedownTarget && mCar->IsDead(); }

// Places the truck on the player's path, facing along the road.
void TruckBossController::MoveAhead(float distance) {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  engine::Transform& transform = *mCar->object->Transform();
  Vector3 position = player->object->Transform()->Position() + Vector3(0, 0, distance);
  AISteering::AheadPointData aheadPoint;
  if (player->Navigator() && player->Navigator()->TryFindPointAheadOnSteeringPath(distance, aheadPoint)) {
    const float speed = mCar->Handling()->VelocityMagnitude();
    position = aheadPoint.Position;
    transform.SetRotation(engine::LookRotation(aheadPoint.Forward));
    mCar->Handling()->SetVelocity(aheadPoint.Forward * speed);
  }
  transform.SetPosition(position + Vector3(0, 10, 0));
  mCar->Handling()->SnapToGround(100);
  mCar->collectInitialSteeringNodes();
}

// Moves a truck ahead again if the player has passed it, or if it is stuck.
void TruckBossController::MoveAheadIfPassed() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!m_ManagePosition || !player) return;
  const Vector3 toPlayer = player->object->Transform()->Position() - mCar->object->Transform()->Position();
  if (engine::Magnitude(toPlayer) < maxDistanceBehind || engine::Dot(toPlayer, player->GetPlanarTrackForward()) < 0) return;
  mCar->vehicle->ResetCrash();
  if (mCar->Navigator()) mCar->Navigator()->ResetLTP();
  MoveAhead(m_AheadDistance);
  mCar->Handling()->Reset(/*speedRatio=*/1);
}

// A truck that only crashed by itself comes back and continues.
void TruckBossController::OnTruckCrashed(Ref<DriftCar> car) {
  if (car->isTakedownTarget && car->DidGetTakenDown) mActive = false;
  else {
    mProjectilesRemaining = 0;
    mVolleyTimer = m_InitialVolleyDelay;
  }
}

// ---- attacks

void TruckBossController::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  if (IsTruckDead()) return;
  if (event.newState == running) {
    if (event.oldState != paused) RestartAttack();
  } else if (event.newState == raceIntro || (event.oldState == running && event.newState != paused)) {
    mActive = false;
    if (event.newState == raceIntro) mVolleyTimer = m_InitialVolleyDelay;
    DestroyProjectiles();
  }
}
void TruckBossController::OnPlayerRespawned(Vector3) {
  if (!mActive || !mCar || IsTruckDead()) return;
  if (m_ManagePosition) MoveAhead(m_AheadDistance * .5f);
  RestartAttack();
}
void TruckBossController::RestartAttack() {
  DestroyProjectiles();
  mActive = true;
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
  if (mProjectilesRemaining < 1) {
    mVolleyTimer -= delta;
    if (mVolleyTimer > 0 || !IsPlayerInAttackZone()) return;
    mProjectilesRemaining += RandomNorv::Range(int(m_ProjectilesPerVolley.Min()), int(m_ProjectilesPerVolley.Max()));
    mVolleyTimer = m_VolleyFrequency.Random();
    if (mProjectilesRemaining < 1) return;
  }
  mProjectileTimer -= delta;
  if (mProjectileTimer > 0) return;
  --mProjectilesRemaining;
  FireProjectile();
  mProjectileTimer = m_ProjectileInterval.Random();
}

// True if the player is behind the truck, neither too close nor too far away.
bool TruckBossController::IsPlayerInAttackZone() const {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return false;
  const Vector3 toTruck = mLaunchOrigin->Transform()->Position() - player->object->Transform()->Position();
  const float distance = engine::Magnitude(toTruck);
  return distance >= m_MinAttackDistance && distance <= m_MaxAttackDistance &&
      engine::Dot(mCar->object->Transform()->Forward(), toTruck) >= 0;
}

// ---- bombs

Vector3 TruckBossController::ComputeTargetPosition() const {
  const Vector3 origin = mLaunchOrigin->Transform()->Position();
  Vector3 target = origin;
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 playerPosition = player ? player->object->Transform()->Position() : origin;
  if (engine::Distance(playerPosition, origin) >= m_DropProjectileDistance) {
    const Vector3 playerVelocity = mPlayerVelocityBuffer.Average();
    const Vector3 toPredictedPosition = playerPosition + DzMath::Horizontal(playerVelocity) * m_PlayerAheadPredictionTime - origin;
    const float distance = engine::Magnitude(toPredictedPosition);
    // The bomb lands after less than a third of the way, and rolls on.
    target += engine::Normalized(toPredictedPosition) * std::min(distance * .3f, m_MaxProjectileLaunchDistance);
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

// ---- spawner

void TruckBossSpawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Controller);
  FIELD(m_OpponentId);
}
void TruckBossSpawner::AtCreation() { GameEvents::EngineStateChanged.Add<&TruckBossSpawner::OnEngineStateChanged>(this); }
void TruckBossSpawner::AtDestruction() { GameEvents::EngineStateChanged.Remove<&TruckBossSpawner::OnEngineStateChanged>(this); }

void TruckBossSpawner::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState != ENGINESTATE::starting) return;
  if (!m_Controller) return engine::LogError("[TruckBossSpawner] No TruckBossController component assigned, cannot spawn boss.");
  const Ref<DriftCar> car = CreateCar();
  m_Controller->Bind(car);
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::racerSpawned, .eventObject = car});
}
Ref<DriftCar> TruckBossSpawner::CreateCar() {
  GameEngine& race = *GameEngine::Instance();
  Ref<GenericEventNode> node = object->Get<GenericEventNode>();
  if (!node) node = object->Add<GenericEventNode>();
  const auto opponent = RaceOpponent::BuildRaceOpponent(
      Data_Gameplay::Opponent().Item(m_OpponentId), {.index = -1, .racePI = 0, .seed = race.Level()->trackManager->MasterSeed()});
  return race.CarManager()->CreateAIRaceRival(
      race.aiCar, node, {.opponentIndex = 1, .opponent = opponent, .isTakedown = true, .takedownTargetSeconds = 15});
}

void TruckBossAttackController::Bind(Ref<TruckBossController> controller) {
  mController = controller;
  mLaunchOrigin = SceneObject::Create(launchOriginName, controller->Car()->object);
  mLaunchOrigin->Transform()->SetLocalPosition(launchOriginOffset);
}
void TruckBossAttackController::OnProjectileLaunched(Projectile) { Data_Audio::sounds().HelicopterMissileFire()->Play(object); }
