#pragma once
#include <string_view>
#include "content/sounds/Songs.h"

namespace content::sounds {

// The drums of a song, each made once and played many times.
class DrumKit {
 public:
  // song: its event. Random numbers follow from it, so that the kit always sounds the same.
  DrumKit(std::string_view song, Band::Drums drums);

  Buffer kick, snare, tom, hat, openHat, crash;
  Buffer swell;  // leads up to a crash

 private:
  struct Drum {  // a falling tone with a noise
    float seconds;
    float from, to;    // Hz; the pitch falls from the first to the second
    float pitchDecay;  // s in which the pitch has fallen by about two thirds
    float toneGain;
    float noiseGain;
    float noiseHertz;  // lower limit of the noise
    float noiseDecay;  // s in which the noise falls to about a third
  };
  Buffer MakeDrum(const Drum& drum);
  Buffer MakeClap();
  Buffer MakeCymbal(float seconds, float decay);  // decay: s

  Random random;
};

}  // namespace content::sounds
