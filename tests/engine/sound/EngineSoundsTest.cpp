// Tests of engine sounds. They are loaded as a bank, and only the latest one of each car is heard.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

// ---- banks

TEST_F(SilentAudioTest, LoadingABankUnloadsThePreviousOne) {
  host->LoadBank("V6", "Engines");
  host->LoadBank("V8", "Engines");
  EXPECT_FALSE(host->FindPart<AudioGroup>("Engines_V6"));
  EXPECT_TRUE(host->FindPart<AudioGroup>("Engines_V8"));
  host->UnloadBank("Engines_V8");
  EXPECT_FALSE(host->FindPart<AudioGroup>("Engines_V8"));
}

TEST_F(SilentAudioTest, BanksTellTheLengthOfTheirSounds) {
  host->LoadBank("V8", "Engines");
  EXPECT_EQ(host->FindPart<AudioContainer>("Engines_V8_motor")->length, 2);
}

TEST_F(SilentAudioTest, EnginesDontPlayWithoutABank) {
  host->Play("test/motor", car);
  EXPECT_FALSE(host->IsActive("test/motor"));
}

struct EngineSoundsTest : AudioTest {
  // A short sound of the same engine, half as loud as the loop "test/motor".
  static constexpr const char* throttle = "test/throttle";

  EngineSoundsTest() { host->LoadBank("V8", "Engines"); }
};

TEST_F(EngineSoundsTest, EnginesAreHeardUntilTheirBankIsUnloaded) {
  host->Play("test/motor", car);
  EXPECT_FALSE(IsSilent());
  host->UnloadBank("Engines_V6");  // this bank was never loaded
  EXPECT_FALSE(IsSilent());
  host->UnloadBank("Engines_V8");
  EXPECT_TRUE(IsSilent());
}

// ---- continuity. Each frame computes enough samples of the engine sound to last until the next frame.

// Returns the longest time in ms during which nothing is heard.
static float LongestSilence(std::span<const int16_t> samples) {
  constexpr int quiet = 100;  // sample value below which nothing is heard
  int silence = 0;            // number of samples
  int longestSilence = 0;
  for (const int sample : samples) {
    silence = std::abs(sample) < quiet ? silence + 1 : 0;
    longestSilence = std::max(longestSilence, silence);
  }
  return float(longestSilence) * 1000 / Recording::rate;
}

TEST_F(EngineSoundsTest, AnEngineNeverFallsSilentWhileFramesDiffer) {
  host->Play("test/motor", car);
  world::Play(.2);  // until it has faded in
  const std::vector<int16_t> samples = RecordLeft([] {
    for (int i = 0; i < 30; ++i) {
      world::Frames(3, 1 / 60.);
      world::Frames(1, 1 / 30.);
    }
  });
  EXPECT_LT(LongestSilence(samples), 1);
}

TEST_F(EngineSoundsTest, AnEngineContinuesAfterAVeryLongFrame) {
  host->Play("test/motor", car);
  const float usual = Volume();
  world::Frames(1, /*elapsed=*/1);
  EXPECT_GT(Volume(), usual * .3f);
}

// ---- several sounds of one engine

// Regression: two engine sounds sounded like two cars.
TEST_F(EngineSoundsTest, OnlyTheLatestSoundOfACarsEngineIsHeard) {
  host->Play("test/motor", car);
  const float loop = Volume();
  host->Play(throttle, car);
  EXPECT_NEAR(Volume(), loop / 2, loop * .1f);
  world::Play(.2);  // until the short sound has ended
  EXPECT_NEAR(Volume(), loop, loop * .1f) << "the loop has stopped for good";
}

// Regression: a car in the air sounded as if its engine were off.
TEST_F(EngineSoundsTest, AStoppedEngineRunsDown) {
  host->Play("test/motor", car);
  const float usual = Volume();
  host->Stop("test/motor", car);
  EXPECT_FALSE(host->IsActive("test/motor", car));
  const float after = Volume();
  EXPECT_GT(after, usual * .3f);
  EXPECT_LT(Volume(), after);
  world::Play(2);
  EXPECT_TRUE(IsSilent());
}

TEST_F(EngineSoundsTest, AnEngineRunsDownAfterTheSoundThatReplacedIt) {
  host->Play("test/motor", car);
  const float usual = Volume();
  host->Play(throttle, car);
  world::Play(.2);
  host->Stop("test/motor", car);  // as when a car takes off again shortly after it has landed
  world::Play(.2);
  EXPECT_GT(Volume(), usual * .3f);
  world::Play(2.5);
  EXPECT_TRUE(IsSilent());
}

// ---- slow motion

TEST_F(EngineSoundsTest, CarsSoundDeeperInSlowMotion) {
  const auto countWaves = [&](const std::string& event, float timeScale) {
    Clock::scale = timeScale;
    const Ref<SceneObject> source = SceneObject::Create("source");
    host->Play(event, source);
    world::Play(.5);  // until the pitch has adapted
    const int waves = CountWaves(RecordLeft([] { world::Play(.5); }));
    source->Destroy();
    world::Play(.2);  // until the sound has faded out
    return waves;
  };
  EXPECT_LT(countWaves("test/motor", .1f), countWaves("test/motor", 1) * 3 / 4);
  EXPECT_NEAR(countWaves("test/warning", .1f), countWaves("test/warning", 1), 1) << "warnings don't belong to the car";
}
