#pragma once
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/Spawner.h"

namespace KovraEngine {

// Brings the helicopter into a level, at its own place.
class BlackHawkSpawner : public Spawner {
 public:
  engine::Ref<BlackHawk> m_Template;
  engine::Ref<engine::SceneObject> m_ParentOverride;  // below which it stands; none: beside the spawner
  bool m_SingleInstance = true;                       // a second one doesn't come
  engine::Row<const Gameplay::FormationAttackDifficultySequence> m_DifficultySequence;
  Gameplay::FormationAttackSequences m_AttackSequences;  // where there is no difficulty
  float m_DamageAmount = 50, m_DamageRadius = 10;        // of 100; m
  bool m_TargetPlayerIfIdle = true;

  engine::Ref<engine::SceneObject> Spawn() override;
  void PreloadSpawn() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<BlackHawk> SetupSpawnedInstance() const;
  engine::Ref<BlackHawk> mPreloaded;
};

// Changes how far ahead of the player the helicopter flies, for a while or until it is reset. Only the last one that was
// triggered gives the distance back by itself.
class BlackHawkTrackingTrigger : public Triggerable {
 public:
  engine::Ref<BlackHawk> m_Chopper;  // none: the level's
  float m_TrackingDistance = 100;    // m
  float m_ResetInterval = 0;         // s; 0: until it is reset
  void Trigger() override;
  void Reset() override;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  static engine::Static<engine::Ref<BlackHawkTrackingTrigger>> waiting;  // to give the distance back
  float mInitialTrackingDistance = 0, mResetTimer = 0;                   // m; s
  bool mTriggered = false;
};

}  // namespace KovraEngine
