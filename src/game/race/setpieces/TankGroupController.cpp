#include "game/race/setpieces/TankGroupController.h"
#include "core/DzMath.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankTurretBase.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(TankGroupController);

void TankGroupController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_InitialWaitPeriod);
  FIELD(m_AttackCooldown);
  FIELD(m_MaxAttackRange);
  FIELD(m_MinAttackRange);
}

void TankGroupController::OnAwake() {
  GameEvents::EngineStateChanged.Add<&TankGroupController::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Add<&TankGroupController::OnPlayerRespawned>(this);
}

void TankGroupController::Deregister(Ref<TankTurretBase> turret) {
  if (turret == mAttackingTurret) EndAttack();
  std::erase(mActiveTurrets, turret);
}

void TankGroupController::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  if (event.newState == starting) {
    mRunning = true;
    mInitialWaitTimer = m_InitialWaitPeriod;
  }
  if (event.newState == wonLevel || event.newState == lostLevel || event.newState == reload) {
    mRunning = false;
    EndAttack();
  }
}

void TankGroupController::OnPlayerRespawned(engine::Vector3) {
  EndAttack();
  mInitialWaitTimer = m_InitialWaitPeriod;
}

void TankGroupController::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!mRunning || !race || !GameEngine::PlayerCar() || mActiveTurrets.empty()) return;
  if (race->EngineState() != ENGINESTATE::running) return;

  mPlayerVelocityBuffer.Add(GameEngine::PlayerCar()->Handling()->velocity());
  mAttackCooldownTimer -= Timers::GameDT();
  mInitialWaitTimer -= Timers::GameDT();
  if (mInitialWaitTimer > 0) return;

  if (!mAttackingTurret) PrepareAttack();
  for (const Ref<TankTurretBase>& turret : std::vector(mActiveTurrets))  // a copy, since a turret may deregister
    if (turret && turret->DriftCar()) turret->UpdateState(Timers::GameDT());
  UpdateAttack();
}

// ---- the course of an attack

void TankGroupController::PrepareAttack() {
  mPrevAttackingTurret = mAttackingTurret = ChooseTurret();
  if (!mAttackingTurret) return;
  mAttackCooldownTimer = m_AttackCooldown.Random();
  mAttackStarted = false;
}

void TankGroupController::UpdateAttack() {
  if (!mAttackingTurret) return;
  if (mAttackingTurret->DriftCar()->IsDead() || mAttackingTurret->FiringSequenceCompleted()) return EndAttack();
  if (mAttackCooldownTimer > 0 || mAttackStarted) return;
  mAttackStarted = true;
  mAttackingTurret->StartAttackSequence();
}

void TankGroupController::EndAttack() {
  if (const Ref<TankTurretBase> turret = std::exchange(mAttackingTurret, nullptr)) turret->CancelAttack();
}

// ---- the choice of a tank

// Chooses a tank at random, with the scores as weights. Returns null if no tank can attack.
Ref<TankTurretBase> TankGroupController::ChooseTurret() const {
  std::vector<Ref<TankTurretBase>> candidates;
  std::vector<float> scores;
  for (const Ref<TankTurretBase>& turret : mActiveTurrets) {
    const float score = turret ? Score(*turret) : 0;
    if (score == 0) continue;
    candidates.push_back(turret);
    scores.push_back(score);
  }
  return candidates.empty() ? nullptr : candidates[RandomNorv::ChooseByWeight(scores)];
}

// Returns 0 if the tank can't attack. Near tanks have the highest scores: 1 at the maximum range, 4 at half of it.
float TankGroupController::Score(const TankTurretBase& turret) const {
  constexpr float minLead = 5;             // m along the track
  constexpr float repetitionFactor = .1f;  // lowers the score of the tank that fired last
  constexpr float sameKindFactor = .5f;    // lowers the score of all tanks of the same kind as the one that fired last
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<DriftCar> tank = turret.DriftCar();
  if (!tank || tank->IsDead() || tank->TrackProgress() - player->TrackProgress() < minLead) return 0;

  const engine::Vector3 toTank = DzMath::Horizontal(engine::PositionOf(*tank) - engine::PositionOf(*player));
  const float distanceSqr = engine::SqrMagnitude(toTank);
  const float maxDistanceSqr = m_MaxAttackRange * m_MaxAttackRange;
  const float minDistanceSqr = m_MinAttackRange * m_MinAttackRange;
  if (distanceSqr > maxDistanceSqr || distanceSqr < minDistanceSqr) return 0;

  float score = maxDistanceSqr / distanceSqr;
  if (!mPrevAttackingTurret) return score;
  if (mPrevAttackingTurret.Get() == &turret) score *= repetitionFactor;
  if (typeid(*mPrevAttackingTurret) == typeid(turret)) score *= sameKindFactor;
  return score;
}

}  // namespace KovraEngine
