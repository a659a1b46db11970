#pragma once
#include <cstdint>
#include <string_view>
#include "content/sounds/Clip.h"

// Building blocks of sound: oscillators, filters and notes.
namespace content::sounds {

// A small random number generator. The same name always gives the same sequence. take: number of the recording, for events that
// have several slightly different ones
class Random {
 public:
  explicit Random(std::string_view name, int take = 0);

  float Unit();                              // 0..1
  float Signed() { return Unit() * 2 - 1; }  // -1..1
  float Between(float low, float high) { return low + (high - low) * Unit(); }

 private:
  uint32_t state;
};

enum class Wave { Sine, Triangle, Saw, Square };

// Returns about sin(2 pi turns) for any turns above -4. It is an approximation, for speed.
inline float Sine(float turns) {
  const float x = turns - float(int(turns + 4.5f)) + 4;
  float folded = x;
  if (x > 0.25f) folded = 0.5f - x;
  else if (x < -0.25f) folded = -0.5f - x;
  const float a = folded * 6.2831853f;
  const float b = a * a;
  return a * (1 - b * (0.16666667f - b * (0.0083333f - b * 0.00019841f)));
}

// Limits a sample to -1..1, gradually rather than by clipping it.
float Saturate(float sample);

// Returns the frequency of a note. note: in semitones, 69 = 440 Hz
float Hertz(float note);

// Band-limited oscillator.
class Oscillator {
 public:
  explicit Oscillator(float startPhase = 0) : phase(startPhase) {}

  // Returns the next sample. phaseShift: only for sine waves, in turns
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
    band = a * state1 + b * difference;
    low = state2 + b * state1 + c * difference;
    state1 = 2 * band - state1;
    state2 = 2 * low - state2;
  }

  float low = 0;
  float band = 0;
  float state1 = 0;
  float state2 = 0;
  float a = 0, b = 0, c = 0;  // coefficients, which Set calculates; a1 to a3 in the paper
  float damping = 0;
};

// The volume of a note: it rises to 1, falls towards `sustain`, and fades once the note is no longer held.
struct Envelope {
  float attack = 0.003f;  // s
  float decay = 0.2f;     // s after which about a third of the fall towards `sustain` is left
  float sustain = 0;      // 0 to 1
  float release = 0.05f;  // s after which the note has faded to about a third

  // time, held: s since the start of the note, and s for which it is held
  float At(float time, float held) const;
  float Length(float held) const;  // s until the note is inaudible
};

// An instrument: detuned oscillators, or two-operator FM for bells, through a low-pass filter that closes after the start of a
// note.
struct Voice {
  static constexpr int maxUnison = 8;

  Wave wave = Wave::Sine;
  int unison = 1;     // number of oscillators, up to maxUnison
  float detune = 0;   // semitones between the outermost oscillators
  float vibrato = 0;  // semitones to either side, once the note has settled
  float slide = 0;    // semitones above its pitch at which a note begins, before it glides there; negative: below
  // Frequency ratio of the second operator; 0: none. With one, `wave`, `unison`, `detune` and `drive` have no effect.
  float modulatorRatio = 0;
  float modulationDepth = 0;  // depth of the modulation at the start of the note, in turns
  float cutoff = 18000;       // Hz
  float filterSweep = 0;      // octaves above the cutoff at the start
  float filterDecay = 0.15f;  // s in which filterSweep and modulationDepth fall to about a third
  float resonance = 0.7f;
  float drive = 0;  // 0 clean, 1 warm, 4 harsh
  float width = 0;  // 0 centre, 1 spread over both sides
  Envelope envelope;
};

// Adds a note to a clip. In a loop, a note that exceeds the end continues at the start. startTime, held: s; note: in semitones, as
// for Hertz(); gain: a factor; pan: -1 left, 1 right
void Play(Clip& to, const Voice& voice, double startTime, float held, float note, float gain, float pan = 0);

// Adds a finished recording, wrapping like Play.
void Add(Clip& to, const Buffer& samples, double startTime, float gain, float pan = 0);

}  // namespace content::sounds
