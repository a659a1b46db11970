// Enabling and disabling audio, the sounds of engines, the volumes, and audio in the running game.
#include "engine/sound/AudioHost.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/DeviceRecording.h"
#include "tests/audio/AudioInARace.h"
#include "tests/audio/MixerSnapshot.h"
#include "tests/race/WholeRace.h"
using namespace KovraAudio;

// StartRace is called while audio is off and has to stay silent then, yet the music is expected to
// play once audio is enabled, without another call that starts it. The click that was asked for in
// the meantime is dropped.
TEST_F(AudioInARace, DisabledAudioIsSilentUntilItIsEnabledAgain) {
  const auto click = Data_Audio::sounds().UISmallClick();
  const auto music = Data_Audio::music().MusicCity();
  AudioManager::EnableAudio(false);
  click->Play();
  AudioManager::StartRace();
  EXPECT_FALSE(click->IsPlaying());
  EXPECT_FALSE(music->IsPlaying());

  AudioManager::EnableAudio(true);
  EXPECT_EQ(MixerSnapshot(), "default");
  EXPECT_TRUE(music->IsPlaying());
  EXPECT_FALSE(click->IsPlaying()) << "the click was only delayed";
}

TEST_F(AudioInARace, LoadsTheEngineOfTheRacesCar) {
  // Looks the sound up anew at each call, because the engines' sounds come and go with
  // StartRaceIntro and UnloadRace. The result tests false if the sound isn't loaded.
  const auto startingSound = [](const std::string& engine) {
    return AudioManager::GetAudioComponent<engine::AudioContainer>(AudioManager::EngineGroupPath + "_" + engine + "_Start");
  };
  const std::string otherEngine = "PF_GroupImport";
  EXPECT_TRUE(startingSound(engineSound));

  AudioManager::StartRaceIntro(otherEngine);
  EXPECT_FALSE(startingSound(engineSound));
  EXPECT_GT(startingSound(otherEngine)->length, 1);

  AudioManager::UnloadRace();
  EXPECT_FALSE(AudioManager::GetAudioComponent<engine::AudioGroup>(AudioManager::EngineGroupPath + "_" + otherEngine));
}

// ---- volumes

static float GainOf(engine::AudioBus bus) {
  // The gain is a linear factor. The group only gives access to the mixer, so this works for the
  // bus of the music too.
  return AudioManager::GetAudioComponent<engine::AudioGroup>("KovraAudioMiddlewareManager_SFX")->mixer->Gain(bus);
}

TEST(AudioManager, VolumeRisesSteeplyFromZero) {
  AudioManager::Initialize();
  // A ratio of 1 is a special case, since AudioManager's formula doesn't quite reach 0 dB.
  const struct {
    float ratio;
    float decibels;
  } cases[] = {{.1f, -40}, {.2f, -20}, {.5f, -2.5f}, {.99f, -.0837f}, {1, 0}};
  for (const auto& [ratio, decibels] : cases) {
    AudioManager::SFXVolume(ratio);
    // Converts the factor to decibels: a gain of .1 gives 20 * log10(.1) = -20, which is expected
    // at a ratio of .2.
    EXPECT_NEAR(20 * std::log10(GainOf(engine::AudioBus::World)), decibels, .001f) << ratio;
  }
}

TEST(AudioManager, SoundsAndMusicHaveSeparateVolumes) {
  AudioManager::Initialize();
  AudioManager::SFXVolume(0);
  // Compared as a factor, since a gain of 0 has no finite value in decibels.
  EXPECT_EQ(GainOf(engine::AudioBus::World), 0);
  EXPECT_GT(GainOf(engine::AudioBus::Music), 0);

  // The sounds are turned up again first, so that the checks below can show that muting the music
  // leaves them alone.
  AudioManager::SFXVolume(1);
  AudioManager::MusicVolume(0);
  EXPECT_GT(GainOf(engine::AudioBus::World), 0);
  EXPECT_EQ(GainOf(engine::AudioBus::Music), 0);
}

TEST(AudioManager, AMutedGameIsStillMutedAtItsNextStart) {
  // The settings are stored before Initialize, which has to apply them by itself: no volume is set
  // through AudioManager here.
  UserSettingsData::SetSfxVolume(0);
  UserSettingsData::SetMusicVolume(0);
  AudioManager::Initialize();
  EXPECT_EQ(GainOf(engine::AudioBus::World), 0);
  EXPECT_EQ(GainOf(engine::AudioBus::Music), 0);
}

// ---- in a running game

// The mixer doesn't lower the loop that sounds during slow motion in the pause menu, so it has to be paused.
TEST(AudioManager, TheSoundOfSlowMotionPausesInThePauseMenu) {
  DeviceRecording device;
  AudioManager::Initialize();
  AudioManager::TransitionToSlowMotion(/*isTakedown=*/true);
  EXPECT_FALSE(device.IsSilent());
  AudioManager::PauseGame();
  // This runs 25 frames of .02 s, in which the pause can take effect. No frame runs after
  // UnpauseGame, so the loop has to be back at once.
  world::Play(.5);
  EXPECT_TRUE(device.IsSilent());
  AudioManager::UnpauseGame();
  EXPECT_FALSE(device.IsSilent());
}

TEST(AudioManager, TheAmbienceFollowsTheBiomesAlongTheRoad) {
  AudioManager::Initialize();
  WholeRace session({.rivals = 0});
  session.Start();
  // Sets, since several pieces of the road can share a biome and repeats don't matter.
  std::set<std::string> biomes;
  std::set<std::string> heard;
  for (const auto& piece : session.race->Level()->trackManager->ActiveTrackPieces()) {
    const auto& place = *piece->object->Transform();
    session.Player().RespawnAt(place.TransformPoint({0, 1, 5}), place.Rotation());  // 1 m above the road, 5 m from its beginning
    // The car is moved, not driven, so frames have to run before the ambience can react to the new
    // place.
    world::Frames(2);
    biomes.emplace(engine::EnumNames<BIOME>::Of(piece->coreBiome));
    // The switch value of the ambient sound is expected to be spelled like the enumerator of the
    // biome, which lets the two sets be compared directly.
    heard.insert(engine::AudioHost::Find()->ControlsOf(Data_Audio::ambient().AmbientCity()->eventName, nullptr).switchValue);
  }
  EXPECT_GE(biomes.size(), 2u) << "the road leads through a single biome, so this test shows nothing";
  EXPECT_EQ(heard, biomes);
}
