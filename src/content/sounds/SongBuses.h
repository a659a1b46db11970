#pragma once
#include "content/sounds/Clip.h"
#include "content/sounds/Songs.h"

namespace content::sounds {

// The instruments of a song before they are mixed, in groups. Each group is a clip in stereo that wraps around at its end. All
// clips have the same length.
class SongBuses {
 public:
  SongBuses(size_t length, bool hasGuitars);  // length: samples

  // Lowers ("ducks") all groups but the drums for a moment, so that the kick stands out. time: of the kick, in s; depth: 0 to 1
  void DuckAt(double time, float depth);

  Clip drums;
  Clip bass;
  Clip tones;           // chords, and the rising noise before a new section
  Clip leads;           // melodies; Mix adds an echo
  Clip guitars;         // Mix distorts them; empty in songs without guitars
  Buffer duckingGains;  // set by DuckAt: a gain for each sample
};

// Returns the finished song. buses: moved in, since they are large
Clip Mix(SongBuses buses, const Song& song);

}  // namespace content::sounds
