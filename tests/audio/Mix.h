#pragma once
#include "game/audio/AudioManager.h"

// The name of the mix that is heard.
inline std::string Mix() {
  return KovraAudio::AudioManager::currentSnapshot() ? KovraAudio::AudioManager::currentSnapshot()->name : "none";
}
