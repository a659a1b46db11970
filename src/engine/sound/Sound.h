#pragma once
#include <cstdint>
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
  float blendValue = 0;     // value of AudioEvent::blendParameter at which only this layer is heard
  std::string switchValue;  // the value of its event's switch, or ""
  float revolutions = 0;    // for engine sounds, which an EngineVoice plays: revolutions per minute in the recording
  // s; where the introduction ends, or 0 if there is none. Music repeats the introduction until the control "cue" is 1.
  float cue = 0;

  float Seconds() const { return float(samples.size()) / float(rate * channels); }
};

// One variant of an event's sound. As a resource, it is named "Sounds/EVENT@VARIANT". The variant is the number of a take, a place,
// or the bank of an engine: see AudioEvent.
class Sound : public Object {
 public:
  // Recordings that are mixed or selected: by revolutions, by AudioEvent::blendParameter or by the event's switch.
  std::vector<Recording> layers;
};

}  // namespace engine
