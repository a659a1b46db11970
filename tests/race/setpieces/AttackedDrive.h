#pragma once
#include <algorithm>
#include <functional>
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// A car that drives along a straight road at constant speed while it is attacked.
struct AttackedDrive : RaceBench {
  engine::Ref<KovraEngine::DriftCar> tank;  // drives ahead of the player at the same speed; null if the test has added none
  float speed = 40;                         // m/s
  int maxMissiles = 0;                      // largest number of missiles in the air at the same time
  bool isHeardFiring = false;               // whether an attacker was heard firing at any time

  AttackedDrive() {
    KovraAudio::AudioManager::Initialize();
    AddRoad(6000);
    AddPlayer("civic");
  }
  void Drive(float seconds) {
    for (float time = 0; time < seconds; time += float(world::frameTime)) DriveOneFrame();
  }
  // limit: s
  void DriveUntil(const std::function<bool()>& condition, float limit) {
    for (float time = 0; time < limit && !condition(); time += float(world::frameTime)) DriveOneFrame();
  }

 private:
  void DriveOneFrame() {
    player->Handling()->SetVelocity({0, player->Handling()->velocity().y, speed});
    if (tank) tank->Handling()->SetVelocity({0, tank->Handling()->velocity().y, speed});
    world::Frames();
    maxMissiles = std::max(maxMissiles, int(engine::SceneObject::AllInScenes<KovraEngine::BlackHawkMissile>().size()));
    isHeardFiring |= Data_Audio::sounds().HelicopterMissileFire()->IsPlaying();
  }
};
