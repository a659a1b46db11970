#pragma once
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/setpieces/AttackedDrive.h"

// A drive with a gunship that attacks the player.
struct GunshipChase : AttackedDrive {
  static constexpr int targets = 4;  // of each attack
  engine::Ref<KovraEngine::BlackHawk> gunship;
  KovraEngine::Gameplay::FormationAttackSequence sequence;  // of the gunship's attacks; tests can change it

  GunshipChase() {
    gunship =
        engine::Resources::Load<KovraEngine::BlackHawk>("Race/Gunship")->object->Copy(level->object)->Get<KovraEngine::BlackHawk>();
    sequence.Formations = {{.Rows = {{.2f, .4f, .6f, .8f}}}};  // one row of targets, from 0 at the left edge of the road to 1
    sequence.AttackInterval = {60, 60};                        // s; longer than any test, so that there is only one attack
    sequence.TargetLockTime = {1, 1};                          // s
    gunship->AttackController()->AttackSequences = {&sequence};
    gunship->AttackController()->m_ProjectileData.Damage = 20;  // percent
  }
  KovraEngine::Gameplay::FormationAttackController& Attack() { return *gunship->AttackController(); }

  void DriveUntilGunshipIsInPlace() { Drive(6); }
  // Adds the manager that informs the gunship of new pieces of track, such as tunnels.
  void AddTrackManager() {
    level->trackManager = engine::SceneObject::Create("track", level->object)->Add<KovraEngine::TrackManager>();
  }
};
