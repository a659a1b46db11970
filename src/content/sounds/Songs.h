#pragma once
#include <string_view>
#include <vector>
#include "content/sounds/Synth.h"

namespace content::sounds {

// The instruments and patterns that can play in a section of a song, each with its letter in the song's notation.
enum class Part : char {
  Kick = 'K',
  Snare = 'S',
  Hats = 'H',
  Bass = 'B',
  Pad = 'P',
  Stabs = 'C',  // short chords
  Arpeggio = 'A',
  Lead = 'L',
  SecondMelody = 'M',
  Crash = 'X',  // crash cymbal at the section's start
  Riser = 'R',  // rising noise and a snare roll, through its last two bars
  Fill = 'F',   // drum fill in its last bar
};

struct Section {
  int bars;
  std::string_view parts;  // letters of Part: "KSB" is kick, snare and bass
  float filterOpenness;    // 0 to 1; during the section, it moves towards the next section's value
};

// The band that plays a song, so that songs sound different.
struct Band {
  enum Drums { Club, Live, Machine } drums = Club;
  bool hasGuitars = false;  // guitars play the chords
  float swing = 0;          // delay of every second step, in steps
};

// Patterns have 16 steps to the bar, and repeat at their end. "." is silence, "-" holds the note before, and blanks separate bars.
// Notes are numbered by the degrees of the key's natural minor scale, from 1. In patterns, the letters A to D stand for 10 to 13,
// not for parts.
struct Song {
  std::string_view event;  // "Music/Racing"
  int take;                // number among the songs of this event
  float tempo;             // beats per minute
  // The keynote in the octave of the bass, in semitones, as for Hertz(). It is D, G or A, whose scales contain the notes of the
  // interface and of warnings.
  float key;
  std::vector<int> chords;  // one for each bar, as degrees of the key's scale
  // x: loud, o: soft
  std::string_view kick;
  std::string_view snare;
  std::string_view hats;

  std::string_view bass;          // degrees above the chord's root: 1 is the root, 8 its octave
  std::string_view arpeggio;      // tones of the chord: 1 to 3 from its lowest one, 4 to 6 the same an octave higher
  std::string_view lead;          // degrees of the key's scale
  std::string_view secondMelody;  // like lead
  std::string_view stabs;         // x: the chord
  float bassDistortion;           // see Voice::drive
  float ducking;                  // how far the kick lowers the other parts, 0..1
  float loudness;                 // dB, see Loudness()
  Wave leadWave;
  Band band;
  std::vector<Section> sections;
};

constexpr int stepsPerBar = 16;
inline double StepSeconds(const Song& song) { return 15.0 / song.tempo; }  // a quarter of a beat

const std::vector<Song>& Songs();

}  // namespace content::sounds
