#pragma once
#include <string_view>
#include "content/sounds/Songs.h"

namespace content::sounds {

// The drums of a song, each made once and played many times.
class DrumKit {
 public:
  DrumKit(std::string_view song, Band::Drums drums);

  Buffer kick, snare, tom, hat, openHat, crash;
  Buffer swell;  // leads up to a crash

 private:
  struct Drum {
    float seconds;
    float from, to;    // Hz, from which and to which the pitch falls
    float pitchDecay;  // s
    float toneGain;
    float noiseGain;
    float noiseHertz;  // lower limit of the noise
    float noiseDecay;  // s
  };
  Buffer MakeDrum(const Drum& drum);
  Buffer MakeClap();
  Buffer MakeCymbal(float seconds, float decay);  // decay: s

  Random random;
};

}  // namespace content::sounds
