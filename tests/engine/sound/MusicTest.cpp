// Tests of music: playlists, introductions, and songs that are loaded one at a time.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

// ---- playlists. "test/medley" has two songs of 20 s; the second one is half as loud.

TEST_F(AudioTest, SongsPlayInTurn) {
  const auto playNext = [&] {
    host->Stop("test/medley");
    EXPECT_TRUE(IsSilent());
    host->Play("test/medley");
    return Volume();
  };
  const float first = playNext();
  EXPECT_NEAR(playNext(), first / 2, first * .05f);
  EXPECT_NEAR(playNext(), first, first * .05f);
}

TEST_F(AudioTest, TheNextSongFollowsAtTheEnd) {
  host->Play("test/medley");
  const float first = Volume();
  world::Play(20);
  EXPECT_NEAR(Volume(), first / 2, first * .05f);
}

TEST_F(AudioTest, NoSongFollowsStoppedMusic) {
  host->Play("test/medley");
  world::Play(19);
  host->Stop("test/medley");
  world::Play(2);
  EXPECT_TRUE(IsSilent());
}

// ---- introductions

// The introduction of "test/march" lasts 2 s, and is a tenth as loud as the rest.
TEST_F(AudioTest, MusicRepeatsItsIntroductionUntilTheCue) {
  host->Play("test/march");
  for (const int race : {1, 2}) {  // the cue works again in the next race
    host->SetParameter("test/march", "cue", 0);
    world::Play(2.5);  // the introduction repeats
    const float introduction = Volume();
    host->SetParameter("test/march", "cue", 1);
    EXPECT_NEAR(Volume(), introduction * 10, introduction) << "race " << race;
  }
}

// ---- memory

// "test/album" has three songs.
TEST_F(AudioTest, SongsAreUnloadedUntilTheirNextTurn) {
  firstSongCreations = 0;
  for (int song = 0; song < 4; ++song) {
    host->Play("test/album");
    EXPECT_FALSE(IsSilent());
    host->Stop("test/album");
    EXPECT_TRUE(IsSilent());
  }
  EXPECT_EQ(firstSongCreations, 2) << "the first song wasn't freed, or not created again";
}
