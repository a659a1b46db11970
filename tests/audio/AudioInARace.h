#pragma once
#include <gtest/gtest.h>
#include "game/audio/AudioManager.h"
#include "game/data/races/DRace.h"
#include "game/race/session/GameEngine.h"

// A race is running, with the music of its city. There is no car.
struct AudioInARace : testing::Test {
  static constexpr const char* engineSound = "PF_GroupV8";
  DRace race;

  AudioInARace() {
    KovraAudio::AudioManager::Initialize();
    race.level = "track_LA_RVR_QRY_redRiver";
    GameEngine::currentRace = &race;
    KovraAudio::AudioManager::StartRaceIntro(engineSound);
    KovraAudio::AudioManager::PlayGameMusic();
    KovraAudio::AudioManager::StartRace();
  }
};
