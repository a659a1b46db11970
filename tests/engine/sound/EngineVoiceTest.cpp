#include "engine/sound/EngineVoice.h"
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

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
  const struct {
    float engineSpeed;  // from 0, idling, to 1, the maximum
    int wavesPerSecond;
  } cases[]{{0, 10}, {.5f, 30}, {1, 50}};
  for (auto& [engineSpeed, wavesPerSecond] : cases) {
    EngineVoice voice(layers);
    std::vector<int16_t> second(Recording::rate);
    voice.Fill(second, engineSpeed, /*gain=*/1);
    EXPECT_NEAR(CountWaves(second), wavesPerSecond, 1) << engineSpeed;
  }
}

TEST(EngineVoice, TheSoundOfAShiftPlaysOnce) {
  constexpr int shiftLength = 1000;
  constexpr int16_t shiftSample = 5000;
  const std::vector<Recording> recordings{{.samples = std::vector<int16_t>(4410, 0), .revolutions = 1200},  // a silent engine
      {.samples = std::vector<int16_t>(shiftLength, shiftSample)}};  // without revolutions: the sound of shifting
  EngineVoice voice(recordings);
  const auto countShiftSamples = [&] {
    std::vector<int16_t> samples(shiftLength * 2);
    voice.Fill(samples, /*engineSpeed=*/1, /*gain=*/1);
    return std::ranges::count(samples, shiftSample);
  };
  EXPECT_EQ(countShiftSamples(), 0);
  voice.PlayShift();
  EXPECT_EQ(countShiftSamples(), shiftLength);
  EXPECT_EQ(countShiftSamples(), 0);
}
