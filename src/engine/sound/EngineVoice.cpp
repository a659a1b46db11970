#include "engine/sound/EngineVoice.h"
#include "engine/core/Maths.h"

namespace engine {

// Duration of an engine's cycle at one revolution per minute: a cycle takes two revolutions.
static constexpr double secondsPerCycleAt1Rpm = 120;

LayerBlend FindLayers(std::span<const Recording> layers, float value) {
  size_t upper = 0;
  while (upper < layers.size() && layers[upper].blendValue < value) ++upper;
  if (upper == 0) return {&layers.front(), &layers.front(), 0};
  if (upper == layers.size()) return {&layers.back(), &layers.back(), 0};
  const Recording &low = layers[upper - 1], &high = layers[upper];
  return {&low, &high, (value - low.blendValue) / (high.blendValue - low.blendValue)};
}

EngineVoice::EngineVoice(std::span<const Recording> recordings) : layers(recordings) {
  if (layers.back().revolutions > 0) return;
  shiftSamples = layers.back().samples;  // the last recording is the sound of shifting
  layers = layers.first(layers.size() - 1);
}

// Returns the layer's sample at the current point of the engine's cycle.
float EngineVoice::SampleAt(const Recording& layer) const {
  const size_t count = layer.samples.size();
  const double samplesPerCycle = secondsPerCycleAt1Rpm / double(layer.revolutions) * Recording::rate;
  const double position = std::fmod(cycles * samplesPerCycle, double(count));
  const size_t first = std::min(size_t(position), count - 1);
  const size_t second = first + 1 == count ? 0 : first + 1;
  return LerpUnclamped(float(layer.samples[first]), float(layer.samples[second]), float(position - double(first)));
}

void EngineVoice::Fill(std::span<int16_t> samples, float engineSpeed, float gain) {
  float currentSpeed = lastEngineSpeed.value_or(engineSpeed);
  const float speedStep = (engineSpeed - currentSpeed) / float(samples.size());
  const float gainStep = (gain - lastGain) / float(samples.size());
  for (int16_t& sample : samples) {
    currentSpeed += speedStep;
    lastGain += gainStep;
    const auto [low, high, fraction] = FindLayers(layers, currentSpeed);
    const float revolutionsPerMinute = LerpUnclamped(low->revolutions, high->revolutions, fraction);
    cycles += double(revolutionsPerMinute) / secondsPerCycleAt1Rpm / Recording::rate;

    float sound = fraction > 0 ? LerpUnclamped(SampleAt(*low), SampleAt(*high), fraction) : SampleAt(*low);
    sound *= lastGain;
    if (shiftPosition < shiftSamples.size()) {
      sound += shiftSamples[shiftPosition];
      ++shiftPosition;
    }
    sample = int16_t(Clamp(sound, -32767.f, 32767.f));
  }
  lastEngineSpeed = engineSpeed;
  lastGain = gain;
}

}  // namespace engine
