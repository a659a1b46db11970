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
  float blendValue = 0;     // value of its event's `blend` parameter at which only this one is heard
  std::string switchValue;  // the value of its event's switch, or ""
  float revolutions = 0;    // for engine sounds, which an EngineVoice plays: revolutions per minute in the recording
  float cue = 0;            // s; while its event's "cue" is 0, music repeats the part before this; at 1 it continues from here

  float Seconds() const { return float(samples.size()) / float(rate * channels); }
};

// All recordings of an event. As a resource, it is named "Sounds/EVENT@TAKE" or "Sounds/EVENT@BANK".
class Sound : public Object {
 public:
  std::vector<Recording> layers;
};

}  // namespace engine
