#pragma once
#include <algorithm>
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// A car that drives along a straight road at constant speed, and the gunship that attacks it.
struct GunshipChase : RaceBench {
  engine::Ref<KovraEngine::BlackHawk> gunship;
  KovraEngine::Gameplay::FormationAttackSequence sequence;
  static constexpr float speed = 40;  // m/s
  int maxMissiles = 0;                // largest number of missiles in the air at the same time
  bool isHeardFiring = false;         // whether the gunship was heard firing at any time
  GunshipChase() {
    KovraAudio::AudioManager::Initialize();
    AddRoad(6000);
    AddPlayer("civic");
    gunship =
        engine::Resources::Load<KovraEngine::BlackHawk>("Race/Gunship")->object->Copy(level->object)->Get<KovraEngine::BlackHawk>();
    sequence.Formations = {{.Rows = {{.2f, .4f, .6f, .8f}}}};
    sequence.AttackInterval = {60, 60};
    sequence.TargetLockTime = {1, 1};
    gunship->AttackController()->AttackSequences = {&sequence};
    gunship->AttackController()->m_ProjectileData.Damage = 20;
  }
  KovraEngine::Gameplay::FormationAttackController& Attack() { return *gunship->AttackController(); }
  void Drive(float seconds) {
    for (float time = 0; time < seconds; time += .02f) {
      player->Handling()->SetVelocity({0, player->Handling()->velocity().y, speed});
      world::Frames();
      maxMissiles = std::max(maxMissiles, int(engine::SceneObject::AllInScenes<KovraEngine::BlackHawkMissile>().size()));
      isHeardFiring |= Data_Audio::sounds().HelicopterMissileFire()->IsPlaying();
    }
  }
};
