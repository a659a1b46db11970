#include "game/race/setpieces/BlackHawkSpawner.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(BlackHawkSpawner);
REGISTER(BlackHawkTrackingTrigger);

static Ref<BlackHawk> LevelsHelicopter() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() ? race->Level()->ActorManager()->GetFirstActorOfType<BlackHawk>() : nullptr;
}

void BlackHawkSpawner::Declare(engine::Declaration& d) {
  Spawner::Declare(d);
  FIELD(m_Template);
  OPTIONAL(m_ParentOverride);
  FIELD(m_SingleInstance);
  FIELD(m_DifficultySequence);
  FIELD(m_AttackSequences);
  FIELD(m_DamageAmount);
  FIELD(m_DamageRadius);
  FIELD(m_TargetPlayerIfIdle);
}

Ref<BlackHawk> BlackHawkSpawner::SetupSpawnedInstance() const {
  if (!m_Template || (m_SingleInstance && LevelsHelicopter())) return nullptr;
  const Ref<engine::SceneObject> parent = m_ParentOverride ? m_ParentOverride : object->Parent();
  Ref<engine::SceneObject> made = m_Template->object;
  if (made->IsInScene()) {  // it is already in the level
    made->SetParent(parent, true);
    made->SetActive(true);
  } else made = made->Copy(parent);
  made->Transform()->SetPositionAndRotation(object->Transform()->Position(), object->Transform()->Rotation());
  const Ref<BlackHawk> helicopter = made->Get<BlackHawk>();
  BlackHawkAttackController& attack = *helicopter->AttackController();
  attack.m_ProjectileData.Damage = m_DamageAmount;
  attack.m_ProjectileData.DamageRadius = m_DamageRadius;
  attack.TargetPlayerIfIdle = m_TargetPlayerIfIdle;
  if (m_DifficultySequence && helicopter->DifficultyController())
    helicopter->DifficultyController()->SetDifficultySequence(m_DifficultySequence);
  else if (!m_AttackSequences.empty()) attack.AttackSequences = m_AttackSequences;
  return helicopter;
}

Ref<engine::SceneObject> BlackHawkSpawner::Spawn() {
  Ref<BlackHawk> helicopter = std::exchange(mPreloaded, nullptr);
  if (!helicopter) helicopter = SetupSpawnedInstance();
  if (!helicopter) return nullptr;
  helicopter->object->SetActive(true);
  return helicopter->object;
}
void BlackHawkSpawner::PreloadSpawn() {
  if ((mPreloaded = SetupSpawnedInstance())) mPreloaded->object->SetActive(false);
}

// ---- tracking distance

engine::Static<Ref<BlackHawkTrackingTrigger>> BlackHawkTrackingTrigger::waiting;

void BlackHawkTrackingTrigger::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_Chopper);
  FIELD(m_TrackingDistance);
  FIELD(m_ResetInterval);
}
void BlackHawkTrackingTrigger::Trigger() {
  if (!m_Chopper) m_Chopper = LevelsHelicopter();
  if (!m_Chopper) return;
  mTriggered = true;
  mInitialTrackingDistance = m_Chopper->TrackingDistance;
  m_Chopper->TrackingDistance = m_TrackingDistance;
  mResetTimer = m_ResetInterval;
  waiting = m_ResetInterval > 0 ? Ref<BlackHawkTrackingTrigger>(this) : nullptr;
}
void BlackHawkTrackingTrigger::Reset() {
  if (mTriggered && m_Chopper) m_Chopper->TrackingDistance = mInitialTrackingDistance;
}
void BlackHawkTrackingTrigger::EachFrame() {
  if (waiting.Get() != Ref<BlackHawkTrackingTrigger>(this) || (mResetTimer -= Timers::GameDT()) > 0) return;
  waiting = nullptr;
  Reset();
}

}  // namespace KovraEngine
