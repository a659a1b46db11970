#include "content/sounds/Synth.h"
#include <algorithm>
#include <cmath>
#include "core/TextHash.h"
#include "engine/core/Maths.h"

namespace content::sounds {

// ---- random numbers

Random::Random(std::string_view name, int take) : state(TextHash(name, uint32_t(take))) {
  if (state == 0) state = 1;
  for (int i = 0; i < 4; ++i) Unit();  // the first numbers are alike for similar seeds
}

// A xorshift generator
float Random::Unit() {
  state ^= state << 13;
  state ^= state >> 17;
  state ^= state << 5;
  constexpr float step = 1.0f / 16777216;  // 2^-24, since a float has 24 significant bits
  return float(state >> 8) * step;
}

// ---- waves

// A rational approximation of the hyperbolic tangent
float Saturate(float sample) {
  const float x = std::clamp(sample, -3.0f, 3.0f);
  return x * (27 + x * x) / (27 + 9 * x * x);
}

float Hertz(float note) { return 440 * std::exp2((note - 69) / 12); }

// Returns the correction that rounds off the step of a saw or square wave at phase 0, which would cause aliasing (PolyBLEP).
// phasePerSample: how far the phase moves from one sample to the next
static float RoundedStep(float phase, float phasePerSample) {
  if (phase < phasePerSample) {  // the first sample after the step
    const float t = phase / phasePerSample;
    return t + t - t * t - 1;
  }
  if (phase > 1 - phasePerSample) {  // the last sample before the step
    const float t = (phase - 1) / phasePerSample;
    return t * t + t + t + 1;
  }
  return 0;
}

// Returns a wave that is 1 in the first half and -1 in the second.
static float SquareWave(float phase, float phasePerSample) {
  const bool isFirstHalf = phase < 0.5f;
  const float phaseSinceFall = isFirstHalf ? phase + 0.5f : phase - 0.5f;
  return (isFirstHalf ? 1.0f : -1.0f) + RoundedStep(phase, phasePerSample) - RoundedStep(phaseSinceFall, phasePerSample);
}

float Oscillator::Next(Wave wave, float hertz, float phaseShift) {
  const float phasePerSample = hertz * (1.0f / sampleRate);
  phase += phasePerSample;
  if (phase >= 1) phase -= 1;
  switch (wave) {
    case Wave::Sine: return Sine(phase + phaseShift);
    case Wave::Triangle: return 1 - 4 * std::fabs(phase - 0.5f);                // from -1 to 1 and back
    case Wave::Saw: return 2 * phase - 1 - RoundedStep(phase, phasePerSample);  // rises from -1 to 1, then falls at once
    case Wave::Square: return SquareWave(phase, phasePerSample);
  }
  return 0;
}

// ---- filters

void Filter::Set(float hertz, float q) {
  const float g = std::tan(engine::Pi * std::clamp(hertz, 5.0f, 0.45f * sampleRate) / sampleRate);
  damping = 1 / q;
  a1 = 1 / (1 + g * (g + damping));
  a2 = g * a1;
  a3 = g * a2;
}

}  // namespace content::sounds
