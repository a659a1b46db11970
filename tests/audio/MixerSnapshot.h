#pragma once
#include <string>
#include "game/audio/AudioManager.h"

// Returns the name of the mixer's current snapshot.
inline std::string MixerSnapshot() {
  return KovraAudio::AudioManager::currentSnapshot() ? KovraAudio::AudioManager::currentSnapshot()->name : "none";
}
