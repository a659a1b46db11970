#pragma once
#include <string>
#include "game/audio/AudioManager.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/race/RaceBench.h"

inline auto& Sounds() { return Data_Audio::sounds(); }

// A race in which the player's car makes sounds. It is set up, but begins only with Begin, BeginAt or DriveAt.
struct AudibleCar : testing::Test, RaceBench {
  using RaceBench::Run;  // testing::Test has a private function of the same name
  using Sound = engine::Row<DAudio>;
  engine::Ref<KovraAudio::CarAudio> audio;

  AudibleCar() {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    KovraAudio::AudioManager::Initialize();
    AddPlayer("skylineR34");
    audio = player->Audio();
    KovraAudio::AudioManager::StartRaceIntro(player->vehicle->CarData->engineSound);
  }

  // ---- the race
  void SendEvent(HUD_EVENT_TYPE type) { race->SendHUDEvent({.eventType = type}); }
  void Begin() { SendEvent(HUD_EVENT_TYPE::startCarAudio); }
  void BeginAt(float speed) {  // m/s
    Begin();
    SetSpeed(speed);
  }
  // Begins the race, and drives until the sound of acceleration has replaced that of starting. speed: m/s
  void DriveAt(float speed) {
    constexpr float startingTime = 3.5f;  // s
    BeginAt(speed);
    Run(startingTime);
    EXPECT_EQ(audio->State(), KovraAudio::CarAudio::DrivingState::Accelerating);
  }
  void FinishRace() {
    constexpr float fadeOutTime = 1.2f;  // s until the sounds of the race have ended
    SendEvent(HUD_EVENT_TYPE::wonLevel);
    Run(fadeOutTime);
  }
  void LiftIntoTheAir() {
    player->object->Transform()->SetPosition(Position() + engine::Vector3(0, 12, 0));
    Run(.3f);
    EXPECT_EQ(audio->State(), KovraAudio::CarAudio::DrivingState::Jumping);
  }

  // ---- the sounds of the player's car
  bool Plays(Sound sound) const { return sound->IsPlaying(player->vehicle->object); }
  void Mute(Sound sound) const { sound->SetVolume(0, player->vehicle->object); }
  engine::AudioControls ControlsOf(Sound sound) const {
    return engine::AudioHost::Find()->ControlsOf(sound->eventName, player->vehicle->object);
  }
  float Volume(Sound sound) const { return ControlsOf(sound).volume; }
  float Parameter(Sound sound, const std::string& name) const { return ControlsOf(sound).parameters[name]; }
};
