#include "engine/sound/EngineVoice.h"
#include "engine/core/Maths.h"

namespace engine {

// Duration of an engine's cycle at one revolution per minute: a cycle takes two revolutions.
static constexpr double secondsPerCycleAt1Rpm = 120;

EngineVoice::EngineVoice(std::span<const Recording> recordings) : layers(recordings) {
  const bool hasShift = recordings.back().revolutions == 0;
  if (!hasShift) return;
  shiftSamples = recordings.back().samples;
  layers = recordings.first(recordings.size() - 1);
}

void EngineVoice::Fill(std::span<int16_t> samples, float engineSpeed, float gain) {
  if (!currentEngineSpeed) currentEngineSpeed = engineSpeed;
  const float speedStep = (engineSpeed - *currentEngineSpeed) / float(samples.size());
  const float gainStep = (gain - currentGain) / float(samples.size());
  for (int16_t& sample : samples) {
    *currentEngineSpeed += speedStep;
    currentGain += gainStep;
    sample = int16_t(Clamp(NextLoopSample() * currentGain + NextShiftSample(), -32767.f, 32767.f));
  }
  // Removes the rounding errors of the steps.
  currentEngineSpeed = engineSpeed;
  currentGain = gain;
}

float EngineVoice::NextLoopSample() {
  const auto [low, high, fraction] = FindLayers(layers, *currentEngineSpeed);
  const float revolutionsPerMinute = LerpUnclamped(low->revolutions, high->revolutions, fraction);
  cycles += double(revolutionsPerMinute) / secondsPerCycleAt1Rpm / Recording::rate;
  return low == high ? SampleAt(*low) : LerpUnclamped(SampleAt(*low), SampleAt(*high), fraction);
}

// Returns the layer's sample at the current point of the engine's cycle. Between two samples, it is interpolated.
float EngineVoice::SampleAt(const Recording& layer) const {
  const size_t count = layer.samples.size();
  const double samplesPerCycle = secondsPerCycleAt1Rpm / double(layer.revolutions) * Recording::rate;
  const double position = std::fmod(cycles * samplesPerCycle, double(count));
  const size_t first = std::min(size_t(position), count - 1);
  const size_t second = first + 1 == count ? 0 : first + 1;
  return LerpUnclamped(float(layer.samples[first]), float(layer.samples[second]), float(position - double(first)));
}

float EngineVoice::NextShiftSample() {
  if (shiftPosition >= shiftSamples.size()) return 0;
  return shiftSamples[shiftPosition++];
}

}  // namespace engine
