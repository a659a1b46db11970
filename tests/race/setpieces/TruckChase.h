#pragma once
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/race/setpieces/TruckBossController.h"
#include "tests/race/RaceBench.h"

inline engine::Ref<TruckBossController> MakeBossController(const engine::Ref<engine::SceneObject>& parent) {
  const engine::Ref<TruckBossController> original = engine::Resources::Load<TruckBossController>("Extras/TruckBossController");
  return original->object->Copy(parent)->Get<TruckBossController>();
}

// A boss truck that stands on a long road, and the player's car.
struct TruckChase : RaceBench {
  static constexpr float launcherZ = 500;      // m; the launcher is at the truck's rear
  static constexpr float truckLength = 10.5f;  // m from its launcher to its front

  engine::Ref<KovraEngine::DriftCar> truck;
  engine::Ref<TruckBossController> boss;  // controls the truck, but leaves it where the test puts it

  // distanceBehind: m from the launcher back to the player's car; negative if the player is ahead. speed: of the player, in m/s
  explicit TruckChase(float distanceBehind, float speed = 0) {
    KovraAudio::AudioManager::Initialize();
    AddRoad(3000);
    AddPlayer("gtx", middling, {0, 0, launcherZ - distanceBehind});
    truck = AddRival("truckTrailer", {0, 0, launcherZ + truckLength}, {.takedownHits = 3});
    boss = MakeBossController(race->object);
    boss->m_ManagePosition = false;
    boss->m_InitialVolleyDelay = 0;
    player->Handling()->SetVelocity({0, 0, speed});
    boss->Bind(truck);
    truck->Handling()->SetVelocity(engine::Vector3Zero);
  }
  void RunOneFrame() { Run(1 / 60.f); }
};
