#pragma once
#include <cstddef>
#include <string>
#include <vector>
#include "engine/sound/Sound.h"

// Recordings, and the functions that finish them: rooms, loops and levels.
namespace content::sounds {

constexpr int sampleRate = engine::Recording::rate;

using Buffer = std::vector<float>;

// Samples of one recording, -1..1. Sounds of objects in the world have one channel (right is empty).
struct Clip {
  Buffer left;
  Buffer right;
  bool loops = false;
  void ExtendTo(size_t end);  // makes room for a sound that ends at this sample; loops keep their length
};

// One recording of an event. Several layers differ by a parameter or by a switch.
struct Layer {
  Clip clip;
  float blendValue = 0;     // value of the event's "Speed" or "force" at which only this layer sounds; in between, two are mixed
  std::string switchValue;  // value of the event's switch, such as the road surface; empty: no switch
  float revolutions = 0;    // revolutions per minute of an engine's loop; 0 in an engine's sound: the gear change, which plays once
  float cue = 0;            // only for the music of races: end of the introduction in s, which repeats until the race starts
};

// Moves an index on, from the end of a ring buffer to its start.
template <typename Index> void AdvanceInRing(Index& index, Index size) {
  ++index;
  if (index == size) index = 0;
}

// Calls process(i, write) for the index of each sample. For processes that have a state, such as filters: a loop must start in the
// state in which it ends. Its last `runIn` samples are therefore processed first, with write = false: the process only updates its
// state. runIn: 0 for other sounds
template <typename Process> void ProcessSamples(size_t length, size_t runIn, Process process) {
  for (size_t i = length - runIn; i < length; ++i) process(i, /*write=*/false);
  for (size_t i = 0; i < length; ++i) process(i, /*write=*/true);
}

// Adds the echo of a room. Loops stay seamless.
// seconds: until it has faded by 60 dB; wet: its volume; damping: frequency in Hz above which it fades faster
void Reverb(Clip& clip, float seconds, float wet, float damping = 5000);

// Makes a loop of a clip of noise, by fading its last `overlap` seconds into its beginning. The loop is shorter than the clip by
// `overlap`.
void CloseLoop(Clip& clip, float overlap);

// Removes frequencies below the range of hearing, and any offset.
void RemoveRumble(Clip& clip, float hertz = 25);

// Returns the loudness of the loudest 0.2 s in dB, weighted roughly as the ear does.
float Loudness(const Clip& clip);

// Normalises the loudest part to this loudness, and limits peaks to -6 dB without distortion, so that several sounds fit together.
void Level(Clip& clip, float loudness);

// Cuts the inaudible end of a one-shot.
void TrimEnd(Clip& clip);

// Fades both ends of a one-shot, so that it neither starts nor ends with a click. in, out: s
void FadeEnds(Clip& clip, float in, float out);

}  // namespace content::sounds
