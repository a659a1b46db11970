#pragma once
#include <string>
#include <vector>
#include "engine/core/Object.h"

namespace engine {

// One recording. With one channel it stands in the world, with two it is heard as it is.
struct Recording {
  static constexpr int Rate = 44100;  // samples a second, of each channel

  std::vector<int16_t> samples;  // left and right in turn when there are two channels
  int channels = 1;
  bool loops = false;
  float at = 0;           // the value of its event's control at which it sounds alone
  std::string surface;    // the value of its event's switch, or ""
  float revolutions = 0;  // per minute, of an engine; these are played by an EngineVoice
  float cue = 0;          // s, of music: as long as its event's "cue" is 0 it goes round before this; at 1 it goes on from here

  float Seconds() const { return float(samples.size()) / float(Rate * channels); }
};

// All that an event can play. A resource: "Sounds/", the event's name, "@", and which of its takes or banks.
class Sound : public Object {
 public:
  std::vector<Recording> layers;
};

}  // namespace engine
