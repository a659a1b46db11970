#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include "engine/sound/Sound.h"

namespace engine {

// The two recordings to mix for a value, such as the engine speed. fraction: 0 for only `low`, 1 for only `high`
struct LayerBlend {
  const Recording* low;
  const Recording* high;
  float fraction;
};
LayerBlend FindLayers(std::span<const Recording> layers,
    float value);  // layers: at least one, sorted by blendValue; value: see Recording::blendValue

// Mixes the loops of an engine into one sound with variable revolutions. The loops share one clock: two looping sources of a sound
// device would drift apart and cancel each other out. If the last recording has no revolutions, it is the sound of shifting.
class EngineVoice {
 public:
  explicit EngineVoice(std::span<const Recording> recordings);  // recordings: at least one with revolutions; must outlive it
  void PlayShift() { shiftPosition = 0; }
  // Computes the next samples. engineSpeed: from 0, idling, to 1, the maximum; gain: 0 to 1. Both change gradually, and reach the
  // given values at the last sample.
  void Fill(std::span<int16_t> samples, float engineSpeed, float gain);
  void FadeIn() { lastGain = 0; }  // lets the sound begin softly after silence

 private:
  float SampleAt(const Recording& layer) const;
  std::span<const Recording> layers;
  std::span<const int16_t> shiftSamples;
  size_t shiftPosition = SIZE_MAX;       // position in shiftSamples; beyond their end while the engine isn't shifting
  double cycles = 0;                     // engine cycles of two revolutions since the start
  std::optional<float> lastEngineSpeed;  // 0 to 1; at the end of the last call of Fill, if there was one
  float lastGain = 0;                    // gain at the end of the last call of Fill
};

}  // namespace engine
