#pragma once
#include <string_view>
#include <vector>
#include "content/sounds/Synth.h"

namespace content::sounds {

// What can play in a section of a song, and the letter that stands for it there.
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
  Crash = 'X',  // at its start
  Riser = 'R',  // rising noise and a snare roll, through its last two bars
  Fill = 'F',   // of the drums, in its last bar
};

struct Section {
  int bars;
  std::string_view parts;  // letters of Part
  float filterOpenness;    // 0 to 1; glides to the next section's value
};

// The band that plays a song, so that songs sound different.
struct Band {
  enum Drums { Club, Live, Machine } drums = Club;
  bool hasGuitars = false;  // for the chords
  float swing = 0;          // delay of every second step, in steps
};

// Patterns have 16 steps to the bar and repeat; "." is silence, "-" holds the note before.
// Drums: x loud, o soft. Bass: steps of the scale above the chord's root, 1 = root, 8 = octave.
// Arpeggio: tones of the chord from below, 1 up. Lead: steps of the key's scale, 1 = key note, A = 10.
struct Song {
  std::string_view event;
  int take;
  float tempo;  // beats per minute
  int key;  // keynote, as for Hertz(), in the octave of the bass: D, G or A, whose scales contain the notes of the interface and of warnings
  std::vector<int> chords;  // one for each bar, as steps of the scale; 1 = the key's own
  std::string_view kick;
  std::string_view snare;
  std::string_view hats;
  std::string_view bass;
  std::string_view arpeggio;
  std::string_view lead;
  std::string_view secondMelody;
  std::string_view stabs;
  float bassDistortion;  // see Voice::drive
  float ducking;         // how far the kick lowers the other parts, 0..1
  float loudness;        // dB, see Loudness()
  Wave leadWave;
  Band band;
  std::vector<Section> sections;
};

constexpr int stepsPerBar = 16;
inline double StepSeconds(const Song& song) { return 15.0 / song.tempo; }

const std::vector<Song>& Songs();

}  // namespace content::sounds
