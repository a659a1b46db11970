#include "game/race/setpieces/TruckBossController.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossDamage.h"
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

  FIELD(m_MinAttackDistance);
  FIELD(m_MaxAttackDistance);
  FIELD(m_InitialVolleyDelay);
  FIELD(m_VolleyFrequency);
  FIELD(m_ProjectilesPerVolley);
  FIELD(m_ProjectileInterval);

  FIELD(m_PlayerAheadPredictionTime);
  FIELD(m_MaxProjectileLaunchDistance);
  FIELD(m_DropProjectileDistance);

  FIELD(m_ProjectileTemplate);
  FIELD(m_ProjectileDetonationTime);
  FIELD(m_ProjectileDamage);
  FIELD(m_ProjectileDamageRadius);
}

void TruckBossController::AtCreation() {
  GameEvents::EngineStateChanged.Add<&TruckBossController::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Add<&TruckBossController::OnPlayerRespawned>(this);
}

void TruckBossController::AtDestruction() { DestroyProjectiles(); }

void TruckBossController::EachFrame() {
  if (!mActive || !mCar || !mCar->object->IsActive() || IsTruckDead()) return;
  if (const Ref<DriftCar> player = GameEngine::PlayerCar()) mPlayerVelocityBuffer.Add(player->Handling()->velocity());
  MoveAheadIfLeftBehind();
  Attack(Timers::GameDT());
}

// ---- choosing the truck

static constexpr const char* launchOriginName = "ProjectileLaunchOrigin";

Ref<SceneObject> TruckBossController::CreateLaunchOrigin(const DriftCar& truck) {
  const Vector3 behindTail(0, 2, -10.5f);  // m
  const Ref<SceneObject> origin = SceneObject::Create(launchOriginName, truck.object);
  origin->Transform()->SetLocalPosition(behindTail);
  return origin;
}

// Makes the truck speed away from the player for a while, more than other targets of takedowns.
static void EvadePlayer(DriftCar& truck) {
  truck.takedownEvasionStrength = 8;  // the usual value is 1
  truck.takedownEvasionTimer = 30;    // s
  truck.Handling()->SetSpeed(/*speedRatio=*/1);
}

void TruckBossController::Bind(Ref<DriftCar> car) {
  Unbind();
  mCar = car;
  car->Crashed.Add<&TruckBossController::OnTruckCrashed>(this);
  car->AIParityValue = m_AIParity;
  EvadePlayer(*car);
  mLaunchOrigin = car->object->Child(launchOriginName);  // already exists if the same car has been the boss before
  if (!mLaunchOrigin) mLaunchOrigin = CreateLaunchOrigin(*car);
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

// ---- placing the truck

// Places the truck on the player's path, facing along the road.
void TruckBossController::MoveAhead(float distance) {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  engine::Transform& transform = *mCar->object->Transform();
  Vector3 position;
  AISteering::AheadPointData aheadPoint;
  if (player->Navigator() && player->Navigator()->TryFindPointAheadOnSteeringPath(distance, aheadPoint)) {
    const float speed = mCar->Handling()->VelocityMagnitude();
    position = aheadPoint.Position;
    transform.SetRotation(engine::LookRotation(aheadPoint.Forward));
    mCar->Handling()->SetVelocity(aheadPoint.Forward * speed);
  } else {
    position = engine::PositionOf(*player) + Vector3(0, 0, distance);  // an estimate: all tracks run along z
  }

  // The road's exact height isn't known, so the truck is placed above the road, and lowered onto it.
  constexpr float dropHeight = 10, maxFall = 100;  // m
  transform.SetPosition(position + Vector3(0, dropHeight, 0));
  mCar->Handling()->SnapToGround(maxFall);
  mCar->collectInitialSteeringNodes();
}

// Moves the truck ahead again if the player has left it far behind, for example because the truck was stuck.
void TruckBossController::MoveAheadIfLeftBehind() {
  constexpr float maxDistanceBehind = 150;  // m
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!m_ManagePosition || !player) return;
  const Vector3 toPlayer = engine::PositionOf(*player) - engine::PositionOf(*mCar);
  const bool isAheadOfPlayer = engine::Dot(toPlayer, player->GetPlanarTrackForward()) < 0;
  if (isAheadOfPlayer || engine::Magnitude(toPlayer) < maxDistanceBehind) return;

  mCar->vehicle->ResetCrash();
  if (mCar->Navigator()) mCar->Navigator()->ResetLTP();  // steers straight ahead at first
  MoveAhead(m_AheadDistance);
  mCar->Handling()->Reset(/*speedRatio=*/.25f);
}

// ---- events of the race

void TruckBossController::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  if (IsTruckDead()) return;
  const auto [from, to] = event;
  const bool hasStarted = to == running && from != paused;
  const bool hasEnded = to == raceIntro || (from == running && to != paused);
  if (hasStarted) {
    RestartAttack();
  } else if (hasEnded) {
    mActive = false;
    DestroyProjectiles();
  }
}

void TruckBossController::OnPlayerRespawned(Vector3) {
  if (!mActive || !mCar || IsTruckDead()) return;
  if (m_ManagePosition) MoveAhead(m_AheadDistance * .5f);  // closer than at the start, so that the player catches up sooner
  RestartAttack();
}

void TruckBossController::OnTruckCrashed(Ref<DriftCar> car) {
  const bool isDefeated = car->isTakedownTarget && car->DidGetTakenDown;
  if (isDefeated) mActive = false;
  else EndVolley();  // the truck crashed without the player's help, so it comes back and attacks again
}
