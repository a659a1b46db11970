// Tests of how sounds are mixed: snapshots, levels, ducking, and sounds that play at the same time.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

// ---- snapshots and levels

TEST_F(AudioTest, SnapshotsFadeIn) {
  host->Play("test/song");
  const float full = Volume();
  MixAs("soft", /*seconds=*/.4f);
  const float halfWay = Volume();
  EXPECT_LT(halfWay, full * .7f);
  EXPECT_GT(halfWay, full * .2f);
  EXPECT_NEAR(Volume(), full * .1f, full * .02f) << "-20 dB are a tenth of the volume";
}

TEST_F(AudioTest, SnapshotsChangeTheBusesSeparately) {
  host->Play("test/song");
  const float full = Volume();
  MixAs("no world");
  EXPECT_NEAR(Volume(), full, full * .02f) << "music doesn't belong to the world";
}

TEST_F(AudioTest, LevelsChangeTheirBuses) {
  host->Play("test/song");
  const float full = Volume();
  Mixer().SetLevel("effects", AudioSnapshot::mute);
  EXPECT_NEAR(Volume(), full, full * .02f);
  Mixer().SetLevel("music", AudioSnapshot::mute);
  EXPECT_TRUE(IsSilent());
}

TEST_F(AudioTest, TemporarySnapshotsFadeToTheNextOne) {
  host->Play("test/song");
  const float full = Volume();
  MixAs("dazed");
  EXPECT_NEAR(Volume(), full * .1f, full * .02f);
  world::Play(3);
  EXPECT_NEAR(Volume(), full, full * .02f);
}

TEST_F(AudioTest, AMuffledMixLacksHighFrequencies) {
  host->Play("test/whistle");
  const float bright = Volume();
  MixAs("muffled");
  EXPECT_LT(Volume(), bright * .2f);
}

TEST_F(AudioTest, ATunnelEchoesAfterTheEndOfASound) {
  for (const std::string place : {"default", "tunnel"}) {
    MixAs(place);
    host->Play("test/hit");
    world::Play(.4);  // the sound lasts half a second, and IsSilent begins to measure .2 s later
    EXPECT_EQ(IsSilent(), place == "default") << place;
  }
}

TEST_F(SilentAudioTest, UnknownSnapshotsAreNull) { EXPECT_FALSE(Mixer().FindSnapshot("loud")); }

// ---- no clicks

struct AudioClicksTest : AudioTest {
  // Returns the largest difference between two samples in the half second after a change. A large difference is heard as a click.
  int LargestStepAfter(const std::function<void()>& change) {
    const std::vector<int16_t> samples = RecordLeft([&] {
      change();
      world::Play(.5);
    });
    int largest = 0;
    for (size_t i = 1; i < samples.size(); ++i) largest = std::max(largest, std::abs(samples[i] - samples[i - 1]));
    return largest;
  }

  // Plays "test/song", and returns the largest difference between successive samples of its steady tone.
  int LargestStepOfSong() {
    host->Play("test/song");
    world::Play(.3);  // until it has faded in
    return LargestStepAfter([] {});
  }
};

// Regression: slow motion, the pause menu and adverts began with a click.
TEST_F(AudioClicksTest, ChangesCauseNoClicks) {
  const int maxStep = LargestStepOfSong() * 2;
  const struct {
    const char* name;
    std::function<void()> apply;
  } changes[]{
      {"muffled mix", [&] { MixAs("muffled", .01f); }},
      {"default mix", [&] { MixAs("default", .01f); }},
      {"pause", [&] { host->Pause("test/song"); }},
      {"resume", [&] { host->Resume("test/song"); }},
      {"stop", [&] { host->Stop("test/song"); }},
      {"play on an object", [&] { host->Play("test/song", car); }},
      {"destroyed object", [&] { car->Destroy(); }},
      {"play without an object", [&] { host->Play("test/song"); }},
  };
  for (auto& change : changes) EXPECT_LT(LargestStepAfter(change.apply), maxStep) << change.name;
}

// The results screen plays a sound for each star, so fast that new sounds stop earlier sounds.
TEST_F(AudioClicksTest, RapidBellsCauseNoClicks) {
  const int stepOfOneTone = LargestStepOfSong();  // the song and the bell are the same tone
  host->Stop("test/song");
  world::Play(.3);  // until it has faded out
  const auto playEightBells = [&] {
    for (int i = 0; i < 8; ++i) {
      host->Play("test/bell");
      world::Frames(4);
    }
  };
  EXPECT_LT(LargestStepAfter(playEightBells), stepOfOneTone * 5) << "up to four ring at the same time";
}

// ---- ducking: a blast makes other sounds softer for a moment

TEST_F(AudioTest, ABlastBrieflyLowersTheMusic) {
  host->Play("test/song");
  const float usual = Volume();
  host->Play("test/blast", car);
  EXPECT_LT(Volume(), usual * .5f);
  world::Play(2);
  EXPECT_NEAR(Volume(), usual, usual * .05f);
}

TEST_F(AudioTest, ADistantBlastDoesntLowerTheMusic) {
  host->Play("test/song");
  const float usual = Volume();
  car->Transform()->SetPosition({0, 0, 900});
  host->Play("test/blast", car);
  EXPECT_NEAR(Volume(), usual, usual * .05f);
}

TEST_F(AudioTest, ABlastOnlyLowersSoundsThatHavePlayedForAMoment) {
  // Plays a roar and then a blast, and returns the remaining volume as a share of the roar's usual volume. age: s between the two
  const auto remainingVolume = [&](float age) {
    host->Play("test/roar");
    world::Play(age);
    const float usual = Volume();
    host->Play("test/blast");
    const float remaining = Volume() / usual;
    host->Stop("test/roar");
    world::Play(3);  // until the ducking is over
    return remaining;
  };
  EXPECT_LT(remainingVolume(1), .5f);
  EXPECT_GT(remainingVolume(0), .9f);
}

// ---- sounds of the same event at the same time

struct SimultaneousSoundsTest : AudioTest {
  // Plays an event on several parts of an object, and returns their volume together.
  float VolumeOf(int count, const std::string& event) {
    const Ref<SceneObject> wreck = SceneObject::Create("wreck");
    for (int i = 0; i < count; ++i) host->Play(event, SceneObject::Create("part", wreck));
    const float volume = Volume();
    wreck->Destroy();
    world::Play(.5);  // until the sounds have ended
    return volume;
  }
};

TEST_F(SimultaneousSoundsTest, FourHitsAreHardlyLouderThanOne) {
  const float hit = VolumeOf(1, "test/hit");
  EXPECT_LT(VolumeOf(4, "test/hit"), hit * 2.5f);
  EXPECT_NEAR(VolumeOf(1, "test/hit"), hit, hit * .1f) << "later sounds are softer than the first";
}

TEST_F(SimultaneousSoundsTest, FourWarningsAreAsLoudAsOne) {
  const float warning = VolumeOf(1, "test/warning");
  EXPECT_NEAR(VolumeOf(4, "test/warning"), warning, warning * .1f);
}

TEST_F(SimultaneousSoundsTest, DistantSoundsDontReduceTheVolumeOfNearOnes) {
  const float usual = VolumeOf(1, "test/hit");
  const Ref<SceneObject> rival = SceneObject::Create("rival");
  rival->Transform()->SetPosition({0, 0, 400});
  for (int i = 0; i < 4; ++i) host->Play("test/hit", SceneObject::Create("part", rival));
  EXPECT_NEAR(VolumeOf(1, "test/hit"), usual, usual * .2f);
}
