#pragma once
#include <algorithm>
#include <functional>
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// A car that drives along a straight road at constant speed while it is attacked. The test adds the attacker.
struct AttackedDrive : RaceBench {
  float speed = 40;                         // m/s
  engine::Ref<KovraEngine::DriftCar> tank;  // drives ahead at the same speed; null if the attacker isn't a tank

  // ---- what has happened so far
  int maxMissiles = 0;         // largest number of missiles in the air at the same time
  bool isHeardFiring = false;  // a shot was heard

  AttackedDrive() {
    KovraAudio::AudioManager::Initialize();
    AddRoad(6000);
    AddPlayer("civic");
  }
  void Drive(float seconds) {
    for (float time = 0; time < seconds; time += float(world::frameTime)) DriveOneFrame();
  }
  // Drives until the condition is true, but at most for `limit` seconds.
  void DriveUntil(const std::function<bool()>& condition, float limit) {
    for (float time = 0; time < limit && !condition(); time += float(world::frameTime)) DriveOneFrame();
  }

 private:
  void KeepSpeed(const KovraEngine::DriftCar& car) const { car.Handling()->SetVelocity({0, car.Handling()->velocity().y, speed}); }
  void DriveOneFrame() {
    KeepSpeed(*player);
    if (tank) KeepSpeed(*tank);
    world::Frames();
    maxMissiles = std::max(maxMissiles, int(engine::SceneObject::AllInScenes<KovraEngine::BlackHawkMissile>().size()));
    isHeardFiring |= Data_Audio::sounds().HelicopterMissileFire()->IsPlaying();
  }
};
