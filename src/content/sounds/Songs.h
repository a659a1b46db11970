#pragma once
#include <string_view>
#include <vector>
#include "content/sounds/SongPattern.h"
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
  float filterOpenness;    // 0: dark, 1: bright; during the section, it moves towards the next section's value
};

enum class Drums { Club, Live, Machine };  // see DrumKit

struct Song {
  std::string_view event;  // "Music/Racing"
  int take;                // number among the songs of this event
  float tempo;             // beats per minute
  // The keynote in the octave of the bass, in semitones, as for Hertz(). It is D, G or A, because the scales of these keynotes
  // contain the notes of the interface and of warnings. All scales are natural minor.
  float key;
  std::vector<int> chords;  // one for each bar: the degree of the scale on which the chord is built

  // ---- patterns: hits for the drums and the stabs, notes for the others
  SongPattern kick;
  SongPattern snare;
  SongPattern hats;
  SongPattern bass;          // degrees above the chord's root: 1 is the root, 8 its octave
  SongPattern arpeggio;      // tones of the chord: 1 to 3 from its lowest one, 4 to 6 the same an octave higher
  SongPattern lead;          // degrees of the scale, 8 and above in the next octave
  SongPattern secondMelody;  // like lead
  SongPattern stabs;

  // ---- sound
  float distortion;  // of bass and stabs: see Voice::drive
  float ducking;     // how far the kick lowers the other parts, 0 to 1
  float loudness;    // dB, see SetLoudness
  Wave leadWave;
  Drums drums = Drums::Club;
  bool hasGuitars = false;  // guitars play the stabs
  float swing = 0;          // delay of every second step, in steps

  std::vector<Section> sections;
};

inline double StepSeconds(const Song& song) { return 15.0 / song.tempo; }  // a step is a quarter of a beat

const std::vector<Song>& Songs();

}  // namespace content::sounds
