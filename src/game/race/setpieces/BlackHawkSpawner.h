#pragma once
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/FormationAttackSequence.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// Creates the helicopter in a level, at the position of this object.
class BlackHawkSpawner : public Spawner {
 public:
  engine::Ref<BlackHawk> m_Template;
  engine::Ref<engine::SceneObject> m_ParentOverride;  // parent of the helicopter; null: the spawner's own parent
  bool m_SingleInstance = true;                       // doesn't create a second one
  engine::Row<const Gameplay::FormationAttackDifficultySequence> m_DifficultySequence;
  Gameplay::FormationAttackSequences m_AttackSequences;  // used if there is no difficulty sequence
  float m_DamageAmount = 50;                             // percent
  float m_DamageRadius = 10;                             // m
  bool m_TargetPlayerIfIdle = true;                      // fires at the car itself if the player keeps driving in circles

  engine::Ref<engine::SceneObject> Spawn() override;
  void PreloadSpawn() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<BlackHawk> SetupSpawnedInstance() const;
  engine::Ref<BlackHawk> mPreloaded;
};

// Changes how far ahead of the player the helicopter flies, for some time or until it is reset. Only the last trigger restores the
// distance automatically.
class BlackHawkTrackingTrigger : public Triggerable {
 public:
  engine::Ref<BlackHawk> m_Chopper;  // null: the level's
  float m_TrackingDistance = 100;    // m
  float m_ResetInterval = 0;         // s; 0: only Reset restores the distance
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  static engine::Static<engine::Ref<BlackHawkTrackingTrigger>> pendingTrigger;  // the trigger that will restore the distance
  float mInitialTrackingDistance = 0;                                           // m
  float mResetTimer = 0;                                                        // s
  bool mTriggered = false;
};

}  // namespace KovraEngine
