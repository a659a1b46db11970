#pragma once
#include <string_view>
#include "content/sounds/Songs.h"

namespace content::sounds {

// The drums of a song, each made once and played many times.
class DrumKit {
 public:
  // song: its event. Random numbers follow from it, so that the kit always sounds the same.
  DrumKit(std::string_view song, Drums drums);

  Buffer kick;
  Buffer snare;
  Buffer tom;
  Buffer hat;
  Buffer openHat;
  Buffer crash;
  Buffer swell;  // the crash backwards; leads up to a crash
};

}  // namespace content::sounds
