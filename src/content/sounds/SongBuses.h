#pragma once
#include "content/sounds/Songs.h"

namespace content::sounds {

// The groups of instruments in a song before they are mixed, each in a clip of its own. All clips have the same length and wrap
// around at the end.
class SongBuses {
 public:
  SongBuses(size_t length, bool hasGuitars);  // length: samples
  void DuckAt(double time, float depth);  // lowers ("ducks") all but the drums for a moment after a kick; time: s; depth: 0 to 1

  Clip drums;
  Clip bass;
  Clip tones;           // chords, and the rising noise before a new section
  Clip leads;           // melodies, with an echo
  Clip guitars;         // distorted together; empty in songs without any
  Buffer duckingGains;  // gain of all but the drums, for each sample; set by DuckAt
};

// Returns the finished song. buses: moved in, since they are large
Clip Mix(SongBuses buses, const Song& song);

}  // namespace content::sounds
