#pragma once
#include <string>
#include <unordered_map>
#include "engine/sound/PlayedSound.h"

namespace engine {

// An event on one object, or on none: its settings, and all its sounds that are playing there.
struct AudioEmitter {
  AudioControls controls;
  PlayedSounds plays;
};

// An event with its emitters: one for each object on which it plays.
struct AudioChannel {
  const AudioEvent* event = nullptr;
  AudioControls defaults;                                       // settings for new emitters
  std::unordered_map<Ref<SceneObject>, AudioEmitter> emitters;  // by object; null: the event plays without an object
  int nextTake = 0;                                             // see AudioEvent::takes

  AudioEmitter& FindOrAddEmitter(const Ref<SceneObject>& source) {
    return emitters.try_emplace(source, AudioEmitter{defaults, {}}).first->second;
  }
  // Stops all sounds immediately, and deletes their settings.
  void Clear() {
    emitters.clear();
    defaults = {};
  }
};
using AudioChannels = std::unordered_map<std::string, AudioChannel>;  // by the names of their events

template <class F> void ForEachPlay(const AudioChannels& channels, F callback) {
  for (auto& [name, channel] : channels)
    for (auto& [source, emitter] : channel.emitters)
      for (auto& play : emitter.plays) callback(*play);
}

}  // namespace engine
