#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>
#include "engine/core/Object.h"

namespace engine {

// A recording. With one channel, it can come from a place in the world; with two, it can't.
struct Recording {
  static constexpr int rate = 44100;  // samples per second, for each channel

  std::vector<int16_t> samples;  // left and right alternate if there are two channels
  int channels = 1;
  bool loops = false;

  // ---- if the sound has several recordings
  float blendValue = 0;     // value of AudioEvent::blendParameter, or of an engine's speed, at which only this recording is heard
  std::string switchValue;  // value of the event's switch for which it is heard, such as a road surface; "": for all

  float revolutions = 0;          // per minute; only for the loops of engines, which an EngineVoice plays
  float introductionSeconds = 0;  // only for music: length of the beginning, which repeats until the control "cue" is 1

  float Seconds() const { return float(samples.size()) / float(rate * channels); }
};

// The two recordings to mix for a value between their blend values.
struct LayerBlend {
  const Recording* low;
  const Recording* high;
  float fraction;  // 0: only `low` is heard; 1: only `high`
};
// layers: at least one, sorted by blendValue
LayerBlend FindLayers(std::span<const Recording> layers, float value);

// One variant of an event's sound. As a resource, it is named "Sounds/EVENT@VARIANT". The variant is the number of a take, a place,
// or the bank of an engine: see AudioEvent.
class Sound : public Object {
 public:
  // Recordings that are mixed or selected: by revolutions, by AudioEvent::blendParameter or by the event's switch.
  std::vector<Recording> layers;
};

}  // namespace engine
