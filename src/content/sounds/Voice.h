#pragma once
#include "content/sounds/Clip.h"
#include "content/sounds/Synth.h"

// Instruments, and the functions that add their notes and other recordings to a clip.
namespace content::sounds {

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

// An instrument: oscillators whose sound goes through a low-pass filter, which closes after the start of a note.
struct Voice {
  static constexpr int maxUnison = 8;

  // ---- oscillators
  Wave wave = Wave::Sine;
  int unison = 1;     // number of oscillators, up to maxUnison
  float detune = 0;   // semitones between the outermost oscillators
  float vibrato = 0;  // semitones to either side, once the note has settled
  float slide = 0;    // semitones above its pitch at which a note begins, before it glides there; negative: below

  // ---- bells: a single sine wave. A second oscillator modulates its phase (FM synthesis).
  float modulatorRatio = 0;   // frequency of the second oscillator, relative to the first; 0: there is none
  float modulationDepth = 0;  // at the start of the note, in turns

  // ---- filter
  float cutoff = 18000;       // Hz
  float filterSweep = 0;      // octaves above the cutoff at the start
  float filterDecay = 0.15f;  // s in which filterSweep and modulationDepth fall to about a third
  float resonance = 0.7f;

  // ---- character, only of sounds without a modulator
  float drive = 0;  // distortion: 0 clean, 1 warm, 4 harsh
  float width = 0;  // 0 centre, 1 spread over both sides, which needs several oscillators

  Envelope envelope;
};

// Adds a note to a clip. In a loop, a note that exceeds the end continues at the start. startTime, held: s; note: in semitones, as
// for Hertz(); gain: a factor; pan: -1 left, 1 right
void Play(Clip& to, const Voice& voice, double startTime, float held, float note, float gain, float pan = 0);

// Adds a finished recording, wrapping like Play.
void Add(Clip& to, const Buffer& samples, double startTime, float gain, float pan = 0);

}  // namespace content::sounds
