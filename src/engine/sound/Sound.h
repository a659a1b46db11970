#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Object.h"

namespace engine {

// A recording. With one channel it has a position in the world, with two it doesn't.
struct Recording {
  static constexpr int rate = 44100;  // samples per second, for each channel

  std::vector<int16_t> samples;  // left and right alternate if there are two channels
  int channels = 1;
  bool loops = false;
  float blendValue = 0;     // value of AudioEvent::blendParameter at which only this layer is heard
  std::string switchValue;  // the value of its event's switch, or ""
  float revolutions = 0;    // for engine sounds, which an EngineVoice plays: revolutions per minute in the recording
  float cue = 0;            // s; end of the introduction, which music repeats until its event's control "cue" is 1; 0: none

  float Seconds() const { return float(samples.size()) / float(rate * channels); }
};

// One variant of an event's sound. As a resource, it is named "Sounds/EVENT@VARIANT". The variant is the number of a take, a place,
// or the bank of an engine: see AudioEvent.
class Sound : public Object {
 public:
  std::vector<Recording> layers;
};

}  // namespace engine
