#pragma once
#include <cstdint>
#include <string_view>
#include "content/sounds/Clip.h"

// Building blocks of sound: oscillators, filters and notes.
namespace content::sounds {

// A small random number generator. The same name always gives the same sequence. take: the number of a recording, if an event has
// several, which differ by their random numbers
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
// those of Andrew Simper ("Solving the continuous SVF equations using trapezoidal integration"). Use one of its outputs for each
// sample.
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
  // Returns the low part, and a fraction of the frequencies around and above the filter's frequency, which falls half as steeply.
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
  float a = 0;
  float b = 0;
  float c = 0;
  float damping = 0;
};

// Attack and release in seconds around a held part; decay falls towards sustain (0..1).
struct Envelope {
  float attack = 0.003f;
  float decay = 0.2f;
  float sustain = 0;
  float release = 0.05f;

  float At(float time, float held) const;
  float Length(float held) const;
};

// An instrument: detuned oscillators, or two-operator FM for bells, through a low-pass filter that closes after the start of a
// note.
struct Voice {
  static constexpr int maxUnison = 8;

  Wave wave = Wave::Sine;
  int unison = 1;             // number of oscillators, up to maxUnison
  float detune = 0;           // semitones between the outermost oscillators
  float vibrato = 0;          // semitones to either side, once the note has settled
  float slide = 0;            // semitones from which it glides to its pitch
  float modulatorRatio = 0;   // frequency ratio of the second operator, 0 = none; with one, waves are always sines
  float modulationDepth = 0;  // its depth in turns at the start of the note
  float cutoff = 18000;       // Hz
  float filterSweep = 0;      // octaves above the cutoff at the start
  float filterDecay = 0.15f;  // seconds until the opening has fallen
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
