#pragma once
#include "engine/sound/AudioHost.h"

namespace KovraAudio {

// The clock for the sounds of the AudioHost: they continue in real time while the game is slowed down or paused.
class AudioCustomTimer : public engine::Component, public engine::SoundClock {
 public:
  double Get() override;
  void AtFirstFrame() override;
};

}  // namespace KovraAudio
