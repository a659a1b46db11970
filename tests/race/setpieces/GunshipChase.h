#pragma once
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "tests/race/setpieces/AttackedDrive.h"

// A drive with a gunship that attacks the player.
struct GunshipChase : AttackedDrive {
  static constexpr int targets = 4;  // number of targets of each attack
  engine::Ref<KovraEngine::BlackHawk> gunship;
  KovraEngine::Gameplay::FormationAttackSequence sequence;

  GunshipChase() {
    gunship =
        engine::Resources::Load<KovraEngine::BlackHawk>("Race/Gunship")->object->Copy(level->object)->Get<KovraEngine::BlackHawk>();
    sequence.Formations = {{.Rows = {{.2f, .4f, .6f, .8f}}}};  // one row across the road
    sequence.AttackInterval = {60, 60};                        // s; so long that there is only one attack
    sequence.TargetLockTime = {1, 1};                          // s
    gunship->AttackController()->AttackSequences = {&sequence};
    gunship->AttackController()->m_ProjectileData.Damage = 20;  // percent
  }
  KovraEngine::Gameplay::FormationAttackController& Attack() { return *gunship->AttackController(); }
};
