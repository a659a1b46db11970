/*
 * Puts a helicopter with its attack settings into the level, either at once in Spawn or ahead of
 * time in PreloadSpawn, which keeps it inactive until Spawn hands it over. The trigger part
 * overwrites the helicopter's tracking distance and remembers the old value for Reset. Triggers
 * share one pending slot, so at most one of them counts down to its own reset.
 */
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "game/race/track/LevelController.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(BlackHawkSpawner);
REGISTER(BlackHawkTrackingTrigger);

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
  if (!m_Template || (m_SingleInstance && BlackHawk::FindInLevel())) return nullptr;
  const Ref<engine::SceneObject> parent = m_ParentOverride ? m_ParentOverride : object->Parent();
  Ref<engine::SceneObject> instance = m_Template->object;
  if (instance->IsInScene()) {  // m_Template can also be an object of the level itself, which isn't copied
    instance->SetParent(parent);
    instance->SetActive(true);
  } else instance = instance->Copy(parent);
  instance->Transform()->SetPositionAndRotation(object->Transform()->Position(), object->Transform()->Rotation());

  const Ref<BlackHawk> helicopter = instance->Get<BlackHawk>();
  BlackHawkAttackController& attack = *helicopter->AttackController();
  attack.m_ProjectileData.Damage = m_DamageAmount;
  attack.m_ProjectileData.DamageRadius = m_DamageRadius;
  attack.TargetPlayerIfIdle = m_TargetPlayerIfIdle;
  // The difficulty sequence takes precedence, but a helicopter without a difficulty controller
  // falls back to m_AttackSequences. If these are empty too, it keeps the sequences it came with.
  if (m_DifficultySequence && helicopter->DifficultyController())
    helicopter->DifficultyController()->SetDifficultySequence(m_DifficultySequence);
  else if (!m_AttackSequences.empty()) attack.AttackSequences = m_AttackSequences;
  return helicopter;
}

Ref<engine::SceneObject> BlackHawkSpawner::Spawn() {
  // Empties mPreloaded, so that a second Spawn goes through the setup again instead of returning
  // the same helicopter.
  Ref<BlackHawk> helicopter = std::exchange(mPreloaded, nullptr);
  if (!helicopter) helicopter = SetupSpawnedInstance();
  if (!helicopter) return nullptr;
  helicopter->object->SetActive(true);
  return helicopter->object;
}

void BlackHawkSpawner::PreloadSpawn() {
  // Pose and damage are taken over now; changes to the spawner between here and Spawn don't reach
  // the helicopter.
  mPreloaded = SetupSpawnedInstance();
  if (mPreloaded) mPreloaded->object->SetActive(false);
}

// ---- tracking distance

engine::Static<Ref<BlackHawkTrackingTrigger>> BlackHawkTrackingTrigger::pendingTrigger;

void BlackHawkTrackingTrigger::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_Chopper);
  FIELD(m_TrackingDistance);
  FIELD(m_ResetInterval);
}

void BlackHawkTrackingTrigger::Trigger() {
  if (!m_Chopper) m_Chopper = BlackHawk::FindInLevel();
  if (!m_Chopper) return;
  if (!mTriggered) mInitialTrackingDistance = m_Chopper->TrackingDistance;  // a repeated trigger keeps the original distance
  mTriggered = true;
  m_Chopper->TrackingDistance = m_TrackingDistance;
  // Each trigger restarts the countdown: with an interval of 5 s and a second trigger after 3 s,
  // the effect ends 8 s after the first.
  mResetTimer = m_ResetInterval;
  // Replaces the pending reset of an earlier trigger.
  pendingTrigger = m_ResetInterval > 0 ? Ref<BlackHawkTrackingTrigger>(this) : nullptr;
}

void BlackHawkTrackingTrigger::Reset() {
  // Before the first Trigger, mInitialTrackingDistance is still 0 and must not reach the
  // helicopter.
  if (mTriggered && m_Chopper) m_Chopper->TrackingDistance = mInitialTrackingDistance;
  mTriggered = false;
}

// Counts down to the automatic reset, if this trigger has one.
void BlackHawkTrackingTrigger::EachFrame() {
  if (!IsPending()) return;
  mResetTimer -= Timers::GameDT();
  if (mResetTimer > 0) return;
  // Reset leaves the slot alone, so it is emptied here to stop the countdown.
  pendingTrigger = nullptr;
  Reset();
}

}  // namespace KovraEngine
