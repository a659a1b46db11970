// Tests of how sounds are mixed: snapshots, ducking, and sounds that play at the same time.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

struct AudioMixTest : AudioTest {
  // Returns the largest difference between two samples in the half second after a change. A large difference is heard as a click.
  int LargestStepAfter(const std::function<void()>& change) {
    const size_t begin = Samples().size();
    change();
    world::Play(.5);
    const std::vector<int16_t> samples = Samples();
    int largest = 0;
    // every second sample: those of the left channel
    for (size_t i = begin; i + 2 < samples.size(); i += 2) largest = std::max(largest, std::abs(samples[i + 2] - samples[i]));
    return largest;
  }
  int LargestStep() {
    return LargestStepAfter([] {});
  }
};

// ---- snapshots and levels

TEST_F(AudioMixTest, SnapshotsAndLevelsControlVolumes) {
  host->Play("test/song");
  const float full = Volume();
  MixAs("soft", /*seconds=*/.4f);
  const float halfWay = Volume();
  EXPECT_LT(halfWay, full * .7f);
  EXPECT_GT(halfWay, full * .2f);
  EXPECT_NEAR(Volume(), full * .1f, full * .02f) << "-20 dB are a tenth of the volume";
  MixAs("no world");
  Mixer().SetLevel("effects", -80);
  EXPECT_NEAR(Volume(), full, full * .02f);  // music isn't affected
  Mixer().SetLevel("music", -80);
  EXPECT_TRUE(IsSilent());
  EXPECT_FALSE(Mixer().FindSnapshot("loud"));
}

TEST_F(AudioMixTest, TemporarySnapshotsFadeToTheNextOne) {
  host->Play("test/song");
  const float full = Volume();
  MixAs("dazed");
  EXPECT_NEAR(Volume(), full * .1f, full * .02f);
  world::Play(3);
  EXPECT_NEAR(Volume(), full, full * .02f);
}

TEST_F(AudioMixTest, AMuffledMixLacksHighFrequencies) {
  host->Play("test/whistle");
  const float bright = Volume();
  MixAs("muffled");
  EXPECT_LT(Volume(), bright * .2f);
}

TEST_F(AudioMixTest, ATunnelEchoesAfterTheEndOfASound) {
  for (const std::string place : {"default", "tunnel"}) {
    MixAs(place);
    host->Play("test/hit");
    world::Play(.4);
    EXPECT_EQ(IsSilent(), place == "default");
  }
}

// Regression: slow motion, the pause menu and adverts began with a click.
TEST_F(AudioMixTest, ChangesCauseNoClicks) {
  host->Play("test/song");
  world::Play(.3);
  const int usual = LargestStep();
  const int maxStep = usual * 2;
  EXPECT_LT(LargestStepAfter([&] { MixAs("muffled", .01f); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { MixAs("default", .01f); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { host->Pause("test/song"); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { host->Resume("test/song"); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { host->Stop("test/song"); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { host->Play("test/song", car); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { car->Destroy(); }), maxStep);
  EXPECT_LT(LargestStepAfter([&] { host->Play("test/song"); }), maxStep);
}

// The results screen plays a sound for each star, so fast that new sounds stop earlier sounds.
TEST_F(AudioMixTest, RapidBellsCauseNoClicks) {
  host->Play("test/song");
  world::Play(.3);
  const int stepOfOneTone = LargestStep();  // the song and the bell are the same tone
  host->Stop("test/song");
  world::Play(.3);
  const auto playEightBells = [&] {
    for (int i = 0; i < 8; ++i) {
      host->Play("test/hit of a bell");
      world::Frames(4);
    }
  };
  EXPECT_LT(LargestStepAfter(playEightBells), stepOfOneTone * 5) << "up to four ring at the same time";
}

// ---- sounds that play at the same time

TEST_F(AudioMixTest, ABlastBrieflyLowersTheMusic) {
  host->Play("test/song");
  const float usual = Volume();
  car->Transform()->SetPosition({0, 0, 900});
  host->Play("test/blast", car);
  EXPECT_NEAR(Volume(), usual, usual * .05f) << "a blast 900 m away lowers the music";

  car->Transform()->SetPosition({0, 0, 0});
  host->Play("test/blast", car);
  EXPECT_LT(Volume(), usual * .5f);
  world::Play(2);
  EXPECT_NEAR(Volume(), usual, usual * .05f);
}

TEST_F(AudioMixTest, ABlastOnlyLowersSoundsThatHavePlayedForAMoment) {
  // Plays a roar and then a blast, and returns the remaining volume as a share of the roar's usual volume. age: s between the two
  const auto remainingVolume = [&](float age) {
    host->Play("test/roar");
    world::Play(age);
    const float usual = Volume();
    host->Play("test/blast");
    const float remaining = Volume() / usual;
    host->Stop("test/roar");
    world::Play(3);
    return remaining;
  };
  EXPECT_LT(remainingVolume(1), .5f);
  EXPECT_GT(remainingVolume(0), .9f);
}

TEST_F(AudioMixTest, SimultaneousSoundsAreHardlyLouderThanOne) {
  const auto volumeOf = [&](int count, const std::string& event) {
    for (int i = 0; i < count; ++i) host->Play(event, SceneObject::Create("part", car));
    const float volume = Volume();
    car->Destroy();
    car = SceneObject::Create("car");
    world::Play(.5);
    return volume;
  };
  const float hit = volumeOf(1, "test/hit"), warning = volumeOf(1, "test/warning");
  EXPECT_LT(volumeOf(4, "test/hit"), hit * 2.5f);
  EXPECT_NEAR(volumeOf(4, "test/warning"), warning, warning * .1f);
  EXPECT_NEAR(volumeOf(1, "test/hit"), hit, hit * .1f) << "later sounds are softer than the first";
}

TEST_F(AudioMixTest, DistantSoundsDontReduceTheVolumeOfNearOnes) {
  const auto volumeOfHit = [&] {
    host->Play("test/hit", car);
    const float volume = Volume();
    world::Play(.5);
    return volume;
  };
  const float usual = volumeOfHit();
  const Ref<SceneObject> distantCar = SceneObject::Create("rival");
  distantCar->Transform()->SetPosition({0, 0, 400});
  for (int i = 0; i < 4; ++i) host->Play("test/hit", SceneObject::Create("part", distantCar));
  EXPECT_NEAR(volumeOfHit(), usual, usual * .2f);
}
