#pragma once
#include "race/setpieces/BlackHawk.h"

namespace KovraEngine {

// Brings the helicopter into a level that has none yet, at its own place.
class BlackHawkSpawner : public engine::Component {
 public:
  engine::Ref<BlackHawk> m_Template;
  engine::Row<const Gameplay::FormationAttackDifficultySequence> m_DifficultySequence;
  float m_DamageAmount = 50, m_DamageRadius = 10;      // of 100; m
  bool m_AutoSpawn = true;                             // in its first frame

  engine::Ref<BlackHawk> Spawn();                      // none: there is one
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { if (m_AutoSpawn) Spawn(); }
};

}  // namespace KovraEngine
