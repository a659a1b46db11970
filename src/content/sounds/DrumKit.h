#pragma once
#include <string_view>
#include "content/sounds/Songs.h"

namespace content::sounds {

// The recorded drums of a song. They sound a little different in each song.
class DrumKit {
 public:
  DrumKit(std::string_view song, Band::Drums drums);

  Buffer kick, snare, tom, hat, openHat, crash;
  Buffer swell;  // leads up to a crash

 private:
  struct Drum {
    float seconds;
    float from, to;    // Hz
    float pitchDecay;  // s
    float tone;        // gain
    float noise;       // gain
    float noiseHertz;  // its lower limit
    float noiseDecay;  // s
  };
  Buffer MakeDrum(const Drum& drum);
  Buffer MakeClap();
  Buffer MakeCymbal(float seconds, float decay);  // decay: s

  Random random;
};

}  // namespace content::sounds
