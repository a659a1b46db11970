#pragma once
#include <cstdint>
#include <string_view>
#include "content/sounds/Clip.h"

// Building blocks of sound: random numbers, waves, oscillators and filters. Frequencies are in Hz, phases in turns.
namespace content::sounds {

// A small random number generator. The same name always gives the same sequence. take: number of the recording, for events that
// have several slightly different recordings
class Random {
 public:
  explicit Random(std::string_view name, int take = 0);

  float Unit();                              // 0..1
  float Signed() { return Unit() * 2 - 1; }  // -1..1
  float Between(float low, float high) { return low + (high - low) * Unit(); }

 private:
  uint32_t state;
};

// Returns about sin(2 pi turns), quickly, for any turns above -4.
inline float Sine(float turns) {
  const float withinTurn = turns - float(int(turns + 4.5f)) + 4;  // -0.5..0.5
  float folded = withinTurn;                                      // has the same sine, but lies within -0.25..0.25
  if (withinTurn > 0.25f) folded = 0.5f - withinTurn;
  else if (withinTurn < -0.25f) folded = -0.5f - withinTurn;

  const float a = folded * 6.2831853f;  // radians
  const float b = a * a;
  return a * (1 - b * (0.16666667f - b * (0.0083333f - b * 0.00019841f)));  // the Taylor series: a - a³/3! + a⁵/5! - a⁷/7!
}

// Limits a sample to -1..1, gradually rather than by clipping it.
float Saturate(float sample);

// Returns the frequency of a note. note: in semitones, 69 = 440 Hz
float Hertz(float note);

enum class Wave { Sine, Triangle, Saw, Square };

// Band-limited oscillator.
class Oscillator {
 public:
  explicit Oscillator(float startPhase = 0) : phase(startPhase) {}

  // Returns the next sample. phaseShift: only for sine waves
  float Next(Wave wave, float hertz, float phaseShift = 0);

 private:
  float phase;  // 0..1
};

// A state-variable filter, integrated by the trapezoidal rule, so that it is stable while its frequency moves. The formulas are
// those of Andrew Simper ("Solving the continuous SVF equations using trapezoidal integration"). Call exactly one of Low, Band,
// Leaky and High for each sample, since each call advances the filter.
class Filter {
 public:
  Filter() { Set(1000, 0.7f); }
  Filter(float hertz, float q) { Set(hertz, q); }

  void Set(float hertz, float q);

  float Low(float input) {
    Step(input);
    return low;
  }

  float Band(float input) {
    Step(input);
    return band * damping;
  }

  // Like Low, but lets a share of the higher frequencies through. leak: 0 none, 1 all that Band returns
  float Leaky(float input, float leak) {
    Step(input);
    return low + band * damping * leak;
  }

  float High(float input) {
    Step(input);
    return input - band * damping - low;
  }

 private:
  void Step(float input) {
    const float difference = input + 1e-15f - state2;  // the addend avoids denormal numbers, which are slow
    band = a1 * state1 + a2 * difference;
    low = state2 + a2 * state1 + a3 * difference;
    state1 = 2 * band - state1;
    state2 = 2 * low - state2;
  }

  float low = 0;
  float band = 0;
  float state1 = 0;
  float state2 = 0;
  float a1 = 0, a2 = 0, a3 = 0;  // coefficients, which Set calculates; named as in the paper
  float damping = 0;
};

}  // namespace content::sounds
