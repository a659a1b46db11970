// The mix in the phases of a race, the music, and the volumes.
#include <functional>
#include "engine/sound/AudioHost.h"
#include "game/audio/AudioManager.h"
#include "game/audio/DEnvironmentAudio.h"
#include "game/data/races/DRace.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/environment.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "tests/DeviceRecording.h"
#include "tests/audio/MixerSnapshot.h"
#include "tests/race/WholeRace.h"
using namespace KovraAudio;
using enum AudioManager::AudioSnapshot;

namespace {

// Values of isTakedown, the argument of TransitionToSlowMotion and TransitionFromSlowMotion.
constexpr bool ofTakedown = true, ofBoost = false;

// A race is running, with the music of its city.
struct AudioInARace : testing::Test {
  DRace race;
  AudioInARace() {
    AudioManager::Initialize();
    race.level = "track_LA_RVR_QRY_redRiver";
    GameEngine::currentRace = &race;
    AudioManager::StartRaceIntro("PF_GroupV8");
    AudioManager::PlayGameMusic();
    AudioManager::StartRace();
  }
};

}  // namespace

// ---- the mix

TEST_F(AudioInARace, TheMixReturnsToItsPreviousSnapshots) {
  AudioManager::TransitionToSnapshot(Airtime);
  AudioManager::PauseGame();
  EXPECT_EQ(MixerSnapshot(), "paused");
  AudioManager::UnpauseGame();
  EXPECT_EQ(MixerSnapshot(), "air time");

  AudioManager::TransitionToPreviousSnapshot();
  EXPECT_EQ(MixerSnapshot(), "gameplay");
  AudioManager::TransitionToPreviousSnapshot();
  EXPECT_EQ(MixerSnapshot(), "PreRace");
  AudioManager::TransitionToPreviousSnapshot();  // the snapshot before the race has been forgotten
  EXPECT_EQ(MixerSnapshot(), "PreRace");
}

TEST_F(AudioInARace, TunnelsChangeTheMix) {
  for (const auto& [outside, inside] : {std::pair(Gameplay, "gameplayTunnel"), {Airtime, "air time Tunnel"}}) {
    AudioManager::TransitionToSnapshot(outside);
    const std::string before = MixerSnapshot();
    AudioManager::TransitionToTunnel();
    EXPECT_EQ(MixerSnapshot(), inside);
    AudioManager::TransitionFromTunnel();
    EXPECT_EQ(MixerSnapshot(), before);
  }
}

TEST_F(AudioInARace, ATunnelDoesNotEndAPause) {
  AudioManager::TransitionToSnapshot(Paused);
  AudioManager::TransitionToTunnel();
  EXPECT_EQ(MixerSnapshot(), "paused");
}

TEST_F(AudioInARace, SlowMotionHasASoundOfItsOwnAndSoftensWarnings) {
  auto& loop = *Data_Audio::sounds().UIGameSlowMotionLoop();
  const auto warningVolume = [] { return engine::AudioHost::Find()->ControlsOf("chopper/missileLocked", nullptr).volume; };
  for (const bool isTakedown : {ofBoost, ofTakedown}) {
    AudioManager::TransitionToSlowMotion(isTakedown);
    EXPECT_TRUE(AudioManager::isSlowMotion());
    EXPECT_TRUE(loop.IsPlaying());
    EXPECT_LT(warningVolume(), .5f) << "warnings drown out everything else";
    AudioManager::TransitionFromSlowMotion(isTakedown);
    EXPECT_FALSE(loop.IsPlaying());
    EXPECT_EQ(warningVolume(), 1);
  }
}

TEST_F(AudioInARace, AfterSlowMotionTheMixFitsTheCarsState) {
  const struct {
    bool isTakedown;
    const char* duringSlowMotion;
    const char* afterAJump;  // mix after slow motion in which a jump began; during a takedown, jumps are ignored
  } cases[] = {{ofBoost, "SlowMo", "air time"}, {ofTakedown, "TakedownSloMo", "gameplay"}};
  for (const auto& [isTakedown, duringSlowMotion, afterAJump] : cases) {
    AudioManager::StartRace();
    AudioManager::TransitionToSlowMotion(isTakedown);
    AudioManager::PauseGame();
    AudioManager::UnpauseGame();
    EXPECT_EQ(MixerSnapshot(), duringSlowMotion);
    AudioManager::TransitionToSnapshot(Airtime);
    EXPECT_EQ(MixerSnapshot(), duringSlowMotion);

    AudioManager::TransitionFromSlowMotion(isTakedown);
    EXPECT_EQ(MixerSnapshot(), afterAJump);
  }
}

TEST_F(AudioInARace, ACrashHasPriorityOverSlowMotion) {
  AudioManager::TransitionToSnapshot(Crash);
  AudioManager::TransitionToSlowMotion(ofBoost);
  EXPECT_EQ(MixerSnapshot(), "terminal crash");
  EXPECT_FALSE(AudioManager::isSlowMotion());
}

TEST_F(AudioInARace, AfterSlowMotionTheMixFitsTheTunnel) {
  AudioManager::StartRace();
  for (auto [pass, after] :
      {std::pair(&AudioManager::TransitionToTunnel, "gameplayTunnel"), {&AudioManager::TransitionFromTunnel, "gameplay"}}) {
    AudioManager::TransitionToSlowMotion(ofTakedown);
    pass();
    AudioManager::TransitionFromSlowMotion(ofTakedown);
    EXPECT_EQ(MixerSnapshot(), after);
  }
}

TEST_F(AudioInARace, LeavingFromThePauseMenuEndsTheSoundOfSlowMotion) {
  auto& loop = *Data_Audio::sounds().UIGameSlowMotionLoop();
  const std::function<void()> restart = [] { AudioManager::StartRaceIntro("PF_GroupV8"); };
  for (const auto& leave : {restart, std::function<void()>(&AudioManager::UnloadRace)}) {
    AudioManager::StartRace();
    AudioManager::TransitionToSlowMotion(ofTakedown);
    AudioManager::PauseGame();
    leave();
    EXPECT_FALSE(AudioManager::isSlowMotion());
    EXPECT_FALSE(loop.IsPlaying());
  }
  EXPECT_EQ(MixerSnapshot(), "default") << "the menus would be as quiet as the pause";
}

// ---- music

TEST_F(AudioInARace, ZeroVolumePausesTheCurrentMusic) {
  DEnvironmentAudio& city = *Data_Audio::environment().LosAngeles();
  auto& song = *Data_Audio::music().MusicCity();
  EXPECT_TRUE(city.isPlaying());
  EXPECT_TRUE(song.IsPlaying());
  EXPECT_TRUE(city.currentAmbient()->IsPlaying());
  AudioManager::MusicVolume(0);
  EXPECT_FALSE(city.isPlaying());
  EXPECT_TRUE(song.IsPlaying());  // the song is only paused, so that it continues where it was
  AudioManager::MusicVolume(.5f);
  EXPECT_TRUE(city.isPlaying());
}

TEST_F(AudioInARace, MenuAndRaceHaveTheirOwnMusic) {
  auto &menu = *Data_Audio::music().MusicMain(), &song = *Data_Audio::music().MusicCity();
  AudioManager::PlayMainMusic();
  EXPECT_TRUE(menu.IsPlaying());
  EXPECT_FALSE(song.IsPlaying());
  EXPECT_FALSE(Data_Audio::environment().LosAngeles()->currentMusic()) << "the next race doesn't choose a new song";
  AudioManager::PlayGameMusic();
  EXPECT_TRUE(song.IsPlaying());
  EXPECT_FALSE(menu.IsPlaying());
}

TEST_F(AudioInARace, MenuMusicReturnsAfterTheRevealOfACar) {
  auto& menu = *Data_Audio::music().MusicMain();
  AudioManager::PlayMainMusic();
  menu.Stop();  // the reveal of a car stops the music
  AudioManager::PlayMainMusic();
  EXPECT_TRUE(menu.IsPlaying());
}

TEST_F(AudioInARace, NoMusicStartsAtZeroVolume) {
  auto &menu = *Data_Audio::music().MusicMain(), &song = *Data_Audio::music().MusicCity();
  AudioManager::PlayMainMusic();
  AudioManager::MusicVolume(0);
  AudioManager::PlayMainMusic();
  EXPECT_FALSE(menu.IsPlaying());
  AudioManager::PlayGameMusic();
  EXPECT_FALSE(song.IsPlaying());
  AudioManager::MusicVolume(1);
  EXPECT_TRUE(song.IsPlaying());
}

TEST_F(AudioInARace, TheFirstTutorialRaceHasMusicUnlessItsVolumeIsZero) {
  GameEngine::currentRace = Data_Gameplay::TrainingRaces().Item(0).Get();
  auto& tutorial = *Data_Audio::music().MusicTutorialGame();
  AudioManager::PlayMainMusic();
  AudioManager::PlayGameMusic();
  for (const float volume : {1.f, 0.f, .5f}) {
    AudioManager::MusicVolume(volume);
    EXPECT_EQ(tutorial.IsPlaying(), volume > 0) << volume;
  }
}

// The parameter "cue" is 0 while the music repeats its introduction, and 1 once the race has started, as in this fixture.
TEST_F(AudioInARace, TheFullSongBeginsWithTheRace) {
  const auto cue = [] { return engine::AudioHost::Find()->ControlsOf("Music/Racing", nullptr).Value("cue"); };
  EXPECT_EQ(cue(), 1);
  AudioManager::StartRaceIntro("PF_GroupV8");
  AudioManager::PlayGameMusic();
  EXPECT_EQ(cue(), 0);
}

TEST_F(AudioInARace, ArrivalMusicEndsWithTheFirstRaceOrTheMenu) {
  auto& arrival = *Data_Audio::music().MusicTutorialText();
  for (auto goOn : {&AudioManager::PlayGameMusic, &AudioManager::PlayMainMusic}) {
    AudioManager::PlayArrivalMusic();
    EXPECT_TRUE(arrival.IsPlaying());
    goOn();
    EXPECT_FALSE(arrival.IsPlaying());
  }
}

// ---- all sounds

TEST_F(AudioInARace, DisabledAudioIsSilentUntilItIsEnabledAgain) {
  auto& click = *Data_Audio::sounds().UISmallClick();
  AudioManager::EnableAudio(false);
  click.Play();
  AudioManager::StartRace();
  EXPECT_FALSE(click.IsPlaying());
  EXPECT_FALSE(Data_Audio::music().MusicCity()->IsPlaying());

  AudioManager::EnableAudio(true);
  EXPECT_EQ(MixerSnapshot(), "default");
  EXPECT_TRUE(Data_Audio::music().MusicCity()->IsPlaying());
  EXPECT_FALSE(click.IsPlaying());
}

TEST_F(AudioInARace, LoadsTheEngineOfTheRacesCar) {
  const std::string group = "KovraAudioMiddlewareManager_SFX_GroupCarEngines_PF_Group";
  EXPECT_TRUE(AudioManager::GetAudioComponent<engine::AudioContainer>(group + "V8_Start"));
  AudioManager::StartRaceIntro("PF_GroupImport");  // starts another intro, with another car
  EXPECT_FALSE(AudioManager::GetAudioComponent<engine::AudioContainer>(group + "V8_Start"));
  EXPECT_GT(AudioManager::GetAudioComponent<engine::AudioContainer>(group + "Import_Start")->length, 1);
  AudioManager::UnloadRace();
  EXPECT_FALSE(AudioManager::GetAudioComponent<engine::AudioGroup>(group + "Import"));
}

// ---- volumes

static float GainOf(engine::AudioBus bus) {
  return AudioManager::GetAudioComponent<engine::AudioGroup>("KovraAudioMiddlewareManager_SFX")->mixer->Gain(bus);
}

TEST(AudioManager, VolumeRisesSteeplyFromZero) {
  AudioManager::Initialize();
  // AudioManager's formula for volumes doesn't quite reach 0 dB, so a ratio of 1 is a special case.
  for (auto [ratio, decibels] : {std::pair(.1f, -40.f), {.2f, -20.f}, {.5f, -2.5f}, {.99f, -.0837f}, {1.f, 0.f}}) {
    AudioManager::SFXVolume(ratio);
    EXPECT_NEAR(20 * std::log10(GainOf(engine::AudioBus::World)), decibels, .001f) << ratio;
  }
}

TEST(AudioManager, SoundsAndMusicHaveSeparateVolumes) {
  AudioManager::Initialize();
  AudioManager::SFXVolume(0);
  EXPECT_EQ(GainOf(engine::AudioBus::World), 0);
  EXPECT_GT(GainOf(engine::AudioBus::Music), 0);

  AudioManager::SFXVolume(1);
  AudioManager::MusicVolume(0);
  EXPECT_GT(GainOf(engine::AudioBus::World), 0);
  EXPECT_EQ(GainOf(engine::AudioBus::Music), 0);
}

TEST(AudioManager, AMutedGameIsStillMutedAtItsNextStart) {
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
  AudioManager::TransitionToSlowMotion(ofTakedown);
  EXPECT_FALSE(device.IsSilent());
  AudioManager::PauseGame();
  world::Play(.5);
  EXPECT_TRUE(device.IsSilent());
  AudioManager::UnpauseGame();
  EXPECT_FALSE(device.IsSilent());
}

TEST(AudioManager, TheAmbienceFollowsTheBiomesAlongTheRoad) {
  AudioManager::Initialize();
  WholeRace session({.rivals = 0});
  session.Start();
  std::set<std::string> biomes, heard;
  for (const auto& piece : session.race->Level()->trackManager->ActiveTrackPieces()) {
    session.Player().RespawnAt(piece->object->Transform()->TransformPoint({0, 1, 5}), piece->object->Transform()->Rotation());
    world::Frames(2);
    biomes.emplace(engine::EnumNames<BIOME>::Of(piece->coreBiome));
    heard.insert(engine::AudioHost::Find()->ControlsOf(Data_Audio::ambient().AmbientCity()->eventName, nullptr).switchValue);
  }
  EXPECT_GE(biomes.size(), 2u) << "the road leads through a single biome, so this test shows nothing";
  EXPECT_EQ(heard, biomes);
}
