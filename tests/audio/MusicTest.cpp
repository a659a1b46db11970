// The music of menus and races.
#include "engine/sound/AudioHost.h"
#include "game/audio/DEnvironmentAudio.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/environment.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "tests/audio/AudioInARace.h"
using namespace KovraAudio;

static auto MenuMusic() { return Data_Audio::music().MusicMain(); }
static auto CityMusic() { return Data_Audio::music().MusicCity(); }  // the music of the fixture's race

// Distinguishes pausing from stopping: at volume 0 the environment no longer counts as playing,
// but its song does, which keeps its position for when the volume rises.
TEST_F(AudioInARace, ZeroVolumePausesTheCurrentMusic) {
  const DEnvironmentAudio& city = *Data_Audio::environment().LosAngeles();
  EXPECT_TRUE(city.isPlaying());
  EXPECT_TRUE(CityMusic()->IsPlaying());
  EXPECT_TRUE(city.currentAmbient()->IsPlaying());

  AudioManager::MusicVolume(0);
  EXPECT_FALSE(city.isPlaying());
  EXPECT_TRUE(CityMusic()->IsPlaying()) << "the song was stopped, so it can't continue where it was";

  AudioManager::MusicVolume(.5f);
  EXPECT_TRUE(city.isPlaying());
}

TEST_F(AudioInARace, MenuAndRaceHaveTheirOwnMusic) {
  AudioManager::PlayMainMusic();
  EXPECT_TRUE(MenuMusic()->IsPlaying());
  EXPECT_FALSE(CityMusic()->IsPlaying());

  AudioManager::PlayGameMusic();
  EXPECT_TRUE(CityMusic()->IsPlaying());
  EXPECT_FALSE(MenuMusic()->IsPlaying());
}

// A race's environment holds its chosen song until the menu music takes over. The empty choice
// afterwards is what makes the next race choose again.
TEST_F(AudioInARace, TheNextRaceChoosesANewSong) {
  const DEnvironmentAudio& city = *Data_Audio::environment().LosAngeles();
  EXPECT_TRUE(city.currentMusic());
  AudioManager::PlayMainMusic();
  EXPECT_FALSE(city.currentMusic());
}

TEST_F(AudioInARace, MenuMusicReturnsAfterTheRevealOfACar) {
  AudioManager::PlayMainMusic();
  // The song is stopped behind the back of AudioManager, which was last asked for this same music.
  // The repeated request must start it again and not be skipped as already fulfilled.
  MenuMusic()->Stop();  // as the reveal does
  AudioManager::PlayMainMusic();
  EXPECT_TRUE(MenuMusic()->IsPlaying());
}

TEST_F(AudioInARace, NoMusicStartsAtZeroVolume) {
  AudioManager::PlayMainMusic();
  AudioManager::MusicVolume(0);
  AudioManager::PlayMainMusic();
  EXPECT_FALSE(MenuMusic()->IsPlaying());
  // This request is made at volume 0 and stays silent, but it has to be remembered: raising the
  // volume to 1 starts the city music, not the menu music requested before it.
  AudioManager::PlayGameMusic();
  EXPECT_FALSE(CityMusic()->IsPlaying());

  AudioManager::MusicVolume(1);
  EXPECT_TRUE(CityMusic()->IsPlaying());
}

TEST_F(AudioInARace, TheFirstTutorialRaceHasMusicUnlessItsVolumeIsZero) {
  // Replaces the current race of the fixture, so that PlayGameMusic picks the tutorial's music.
  // The menu music played in between ends the city's song first.
  GameEngine::currentRace = Data_Gameplay::TrainingRaces().Item(0).Get();
  AudioManager::PlayMainMusic();
  AudioManager::PlayGameMusic();
  // Zero stands between two audible volumes, so the loop checks that the music falls silent and
  // also that it returns.
  for (const float volume : {1.f, 0.f, .5f}) {
    AudioManager::MusicVolume(volume);
    EXPECT_EQ(Data_Audio::music().MusicTutorialGame()->IsPlaying(), volume > 0) << volume;
  }
}

// The parameter "cue" is 0 while the music repeats its introduction, and 1 once the race has started, as in this fixture.
TEST_F(AudioInARace, TheFullSongBeginsWithTheRace) {
  const auto cue = [] { return engine::AudioHost::Find()->ControlsOf("Music/Racing", nullptr).Value("cue"); };
  EXPECT_EQ(cue(), 1);
  // The intro has to begin before the music is requested again. The cue is 1 from the fixture's
  // running race, so the 0 below can only come from these two calls.
  AudioManager::StartRaceIntro(engineSound);
  AudioManager::PlayGameMusic();
  EXPECT_EQ(cue(), 0);
}

TEST_F(AudioInARace, ArrivalMusicEndsWithTheFirstRaceOrTheMenu) {
  const auto arrivalMusic = Data_Audio::music().MusicTutorialText();
  for (const auto playNext : {&AudioManager::PlayGameMusic, &AudioManager::PlayMainMusic}) {
    // Started anew in each pass, because the previous pass has ended it.
    AudioManager::PlayArrivalMusic();
    EXPECT_TRUE(arrivalMusic->IsPlaying());
    playNext();
    EXPECT_FALSE(arrivalMusic->IsPlaying());
  }
}
