#include <gtest/gtest.h>
#include "engine/core/Maths.h"
#include "engine/sound/EngineVoice.h"
using namespace engine;

TEST(EngineVoice, TheSoundOfAShiftPlaysOnce) {
  const std::vector<int16_t> silence(4410, 0), shift(1000, 5000);
  const std::vector<Recording> recordings{{.samples = silence, .blendValue = 0, .revolutions = 1200},
      {.samples = silence, .blendValue = 1, .revolutions = 1200},
      {.samples = shift}};  // without revolutions: the sound of shifting
  EngineVoice voice(recordings);
  std::vector<int16_t> samples(2500);
  const auto countShiftSamples = [&] {
    voice.Fill(samples, /*engineSpeed=*/1, /*gain=*/1);
    return std::ranges::count(samples, 5000);
  };
  EXPECT_EQ(countShiftSamples(), 0);
  voice.PlayShift();
  EXPECT_EQ(countShiftSamples(), 1000);
  EXPECT_EQ(countShiftSamples(), 0);
}

// A loop with one wave per engine cycle, which takes two revolutions.
static Recording MakeLoop(float blendValue, int revolutionsPerMinute) {
  Recording loop{.blendValue = blendValue, .revolutions = float(revolutionsPerMinute)};
  const int secondsPerCycleAt1Rpm = 60 * 2;  // seconds per minute, revolutions per cycle
  const int length = Recording::rate * secondsPerCycleAt1Rpm / revolutionsPerMinute;
  for (int i = 0; i < length; ++i) loop.samples.push_back(int16_t(10000 * std::cos(2 * Pi * i / length)));
  return loop;
}

TEST(EngineVoice, PitchFollowsTheRevolutions) {
  const std::vector<Recording> layers{MakeLoop(0, 1200), MakeLoop(1, 6000)};
  struct Case {
    float engineSpeed;  // from 0, idling, to 1, the maximum
    int wavesPerSecond;
  };
  for (const Case c : {Case{0, 10}, {.5f, 30}, {1, 50}}) {
    EngineVoice voice(layers);
    std::vector<int16_t> second(Recording::rate);
    voice.Fill(second, c.engineSpeed, /*gain=*/1);
    int waves = 0;
    for (size_t i = 1; i < second.size(); ++i) waves += second[i - 1] < 0 && second[i] >= 0;
    EXPECT_NEAR(waves, c.wavesPerSecond, 1);
  }
}
