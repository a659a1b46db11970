#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include "engine/sound/Sound.h"

namespace engine {

// Mixes the loops of an engine into one sound with variable revolutions. The loops share one clock: two looping sources of a sound
// device would drift apart and cancel each other out. If the last recording has no revolutions, it is the sound of shifting.
class EngineVoice {
 public:
  explicit EngineVoice(std::span<const Recording> recordings);  // recordings: at least one with revolutions; must outlive it

  // Computes the next samples. engineSpeed: from 0, idling, to 1, the maximum; gain: 0 to 1. Both change gradually, and reach the
  // given values at the last sample.
  void Fill(std::span<int16_t> samples, float engineSpeed, float gain);
  void FadeIn() { currentGain = 0; }       // fades in the next samples, after silence
  void PlayShift() { shiftPosition = 0; }  // mixes the sound of shifting into the next samples

 private:
  float NextLoopSample();
  float SampleAt(const Recording& layer) const;
  float NextShiftSample();

  std::span<const Recording> layers;
  double cycles = 0;                        // engine cycles since the start
  std::optional<float> currentEngineSpeed;  // 0 to 1; empty before the first call of Fill
  float currentGain = 0;

  std::span<const int16_t> shiftSamples;
  size_t shiftPosition = SIZE_MAX;  // position in shiftSamples; beyond their end while the engine isn't shifting
};

}  // namespace engine
