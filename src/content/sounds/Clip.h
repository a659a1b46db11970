#pragma once
#include <algorithm>
#include <cstddef>
#include <vector>
#include "engine/sound/Sound.h"

// A recording that is being made, and the functions that finish it.
//   Clip.cpp          loops, ends, rumble
//   ClipReverb.cpp    the echo of a room
//   ClipLoudness.cpp  loudness and limiter
namespace content::sounds {

constexpr int sampleRate = engine::Recording::rate;

using Buffer = std::vector<float>;  // samples of one channel

struct StereoSample {
  float left, right;
};

// Sounds of objects in the world have one channel: `right` is empty.
struct Clip {
  Buffer left;
  Buffer right;
  bool loops = false;

  bool IsStereo() const { return !right.empty(); }
  void ExtendTo(size_t end);  // makes room for a sound that ends at this sample; loops keep their length
};

// Replaces each sample by process(sample). With one channel, left and right are the same, and only the left result counts.
//
// The process can have a state, such as that of a filter. So that a loop has no audible seam, its start is processed in the state
// that its end leaves behind: the last `runIn` samples are processed twice, at first without replacing them.
template <typename Process> void ProcessSamples(Clip& clip, size_t runIn, Process process) {
  const size_t length = clip.left.size();
  const auto processAt = [&](size_t i) {
    return process(StereoSample{clip.left[i], clip.IsStereo() ? clip.right[i] : clip.left[i]});
  };
  if (clip.loops)
    for (size_t i = length - std::min(runIn, length); i < length; ++i) processAt(i);
  for (size_t i = 0; i < length; ++i) {
    const StereoSample result = processAt(i);
    clip.left[i] = result.left;
    if (clip.IsStereo()) clip.right[i] = result.right;
  }
}

// Moves an index on, from the end of a ring buffer to its start.
inline void AdvanceInRing(size_t& index, size_t size) {
  ++index;
  if (index == size) index = 0;
}

// Makes a loop of a clip of noise, by fading its last `overlap` seconds into its beginning. This shortens the clip by `overlap`.
void CloseLoop(Clip& clip, float overlap);

// Removes frequencies below `hertz`, and any offset. 25 Hz is about the limit of hearing.
void RemoveRumble(Clip& clip, float hertz = 25);

// Cuts the inaudible end of a one-shot.
void TrimEnd(Clip& clip);

// Fades both ends of a one-shot, so that it neither starts nor ends with a click.
struct FadeTimes {
  float in, out;  // s
};
void FadeEnds(Clip& clip, const FadeTimes& times);

// Adds the echo of a room. One-shots become longer, loops stay seamless.
struct RoomSettings {
  float seconds;         // until the echo has faded by 60 dB
  float wet;             // volume of the echo
  float damping = 4500;  // Hz above which the echo fades faster
};
void AddReverb(Clip& clip, const RoomSettings& room);

// Makes all sounds fit together: gives the loudest part of a clip this loudness, in dB, and limits peaks to -6 dB without
// distortion.
void SetLoudness(Clip& clip, float loudness);

}  // namespace content::sounds
