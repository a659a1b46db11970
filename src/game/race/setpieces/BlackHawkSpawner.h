#pragma once
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/FormationAttackSequence.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// Creates the helicopter in a level, at the position of this object.
class BlackHawkSpawner : public Spawner {
 public:
  engine::Ref<BlackHawk> m_Template;
  engine::Row<const Gameplay::FormationAttackDifficultySequence> m_DifficultySequence;  // attacks that get harder with time
  float m_DamageAmount = 50;                                                            // of each missile, in percent
  float m_DamageRadius = 10;                                                            // m

  engine::Ref<engine::SceneObject> Spawn() override;
  void PreloadSpawn() override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by levels yet
  engine::Ref<engine::SceneObject> m_ParentOverride;     // parent of the helicopter; null: the spawner's own parent
  bool m_SingleInstance = true;                          // doesn't create a second one
  Gameplay::FormationAttackSequences m_AttackSequences;  // used if there is no difficulty sequence
  bool m_TargetPlayerIfIdle = true;                      // see FormationAttackController::TargetPlayerIfIdle

 private:
  engine::Ref<BlackHawk> SetupSpawnedInstance() const;  // creates the helicopter; null if that isn't possible
  engine::Ref<BlackHawk> mPreloaded;                    // the helicopter that PreloadSpawn has created and Spawn will activate
};

// Changes how far ahead of the player the helicopter flies, until this trigger is reset.
class BlackHawkTrackingTrigger : public Triggerable {
 public:
  engine::Ref<BlackHawk> m_Chopper;  // null: the helicopter of the level
  float m_TrackingDistance = 100;    // m
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by levels yet
  float m_ResetInterval = 0;  // time in s until the trigger's effect ends, unless another trigger follows; 0: it doesn't end

 private:
  bool IsPending() { return pendingTrigger.Get() == engine::Ref<BlackHawkTrackingTrigger>(this); }

  // The trigger that will be reset automatically. There is only one, since a later trigger replaces the pending reset.
  static engine::Static<engine::Ref<BlackHawkTrackingTrigger>> pendingTrigger;
  float mInitialTrackingDistance = 0;  // the helicopter's distance before the trigger, in m
  float mResetTimer = 0;               // s
  bool mTriggered = false;             // since the last reset
};

}  // namespace KovraEngine
