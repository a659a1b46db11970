// Tests of engine sounds. They are loaded as a bank, and only the latest one of each car is heard.
#include <span>
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

struct EngineSoundsTest : AudioTest {
  // A short sound of the same engine, half as loud as the loop "test/motor".
  static constexpr const char* throttle = "test/hit of the throttle";
};

TEST_F(EngineSoundsTest, EnginesAreHeardWhileTheirBankIsLoaded) {
  host->Play("test/motor", car);
  EXPECT_FALSE(host->IsActive("test/motor"));
  host->LoadBank("V8", "Engines");
  EXPECT_EQ(host->FindPart<AudioContainer>("Engines_V8_motor")->length, 2);
  host->Play("test/motor", car);
  EXPECT_GT(Volume(), .05f);
  host->UnloadBank("Engines_V6");  // this bank was never loaded
  EXPECT_GT(Volume(), .05f);
  host->UnloadBank("Engines_V8");
  EXPECT_TRUE(IsSilent());
  EXPECT_FALSE(host->FindPart<AudioGroup>("Engines_V8"));
}

// Returns the longest time in ms during which nothing is heard on the left channel.
static float LongestSilence(std::span<const int16_t> samples) {
  constexpr int quiet = 100;            // sample value below which nothing is heard
  constexpr size_t channels = 2;        // their samples alternate, the left one first
  int silence = 0, longestSilence = 0;  // number of samples
  for (size_t i = 0; i < samples.size(); i += channels) {
    silence = std::abs(samples[i]) < quiet ? silence + 1 : 0;
    longestSilence = std::max(longestSilence, silence);
  }
  return float(longestSilence) * 1000 / Recording::rate;
}

// Each frame computes enough samples of the engine sound to last until the next frame. Frames have different durations.
TEST_F(EngineSoundsTest, AnEngineNeverFallsSilent) {
  host->LoadBank("V8", "Engines");
  host->Play("test/motor", car);
  world::Play(.2);
  const size_t begin = Samples().size();
  for (int i = 0; i < 120; ++i) world::Frames(1, i % 4 ? 1 / 60. : 1 / 30.);
  const std::vector<int16_t> samples = Samples();
  EXPECT_LT(LongestSilence(std::span(samples).subspan(begin)), 1);
  world::Frames(1, /*elapsed=*/1);
  EXPECT_GT(Volume(), .05f) << "silent after a very long frame";
}

// Regression: two engine sounds sounded like two cars.
TEST_F(EngineSoundsTest, OnlyTheLatestSoundOfACarsEngineIsHeard) {
  host->LoadBank("V8", "Engines");
  host->Play("test/motor", car);
  const float loop = Volume();
  host->Play(throttle, car);
  EXPECT_NEAR(Volume(), loop / 2, loop * .1f);
  world::Play(.2);
  EXPECT_NEAR(Volume(), loop, loop * .1f) << "the loop has stopped for good";
}

// Regression: a car in the air sounded as if its engine were off.
TEST_F(EngineSoundsTest, AStoppedEngineRunsDown) {
  host->LoadBank("V8", "Engines");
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
  host->LoadBank("V8", "Engines");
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

TEST_F(EngineSoundsTest, CarsSoundDeeperInSlowMotion) {
  host->LoadBank("V8", "Engines");
  const auto wavesOf = [&](const std::string& event, float timeScale) {
    Clock::scale = timeScale;
    host->Play(event, car);
    world::Play(.5);
    const size_t begin = Samples().size();
    world::Play(.5);
    const std::vector<int16_t> samples = Samples();
    int waves = 0;
    for (size_t i = begin + 2; i < samples.size(); i += 2) waves += samples[i - 2] < 0 && samples[i] >= 0;
    host->Stop(event, car);
    host->Play(throttle, car);  // a newer sound of the engine ends one that is running down
    world::Play(1);
    return waves;
  };
  EXPECT_LT(wavesOf("test/motor", .1f), wavesOf("test/motor", 1) * 3 / 4);
  EXPECT_EQ(wavesOf("test/warning", .1f), wavesOf("test/warning", 1));
}
