#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Pointers.h"
#include "engine/sound/AudioVoice.h"

namespace engine {

template <class T> class ResourceRequest;

struct LoadedSound {
  std::vector<Recording> layers;                  // an engine's have samples, from which an EngineVoice mixes its sound
  std::vector<std::unique_ptr<AudioClip>> clips;  // one for each layer; empty for an engine
  std::unique_ptr<AudioClip> introduction;        // for music with a cue: the loop that is played before the cue
  bool IsEngine() const { return layers.size() > 1 && layers[0].revolutions > 0; }
};

// All sounds on the device, not only those of the bank that AudioHost::LoadBank loads. They are created in the background when they
// are first requested.
class SoundCache {
 public:
  const LoadedSound* Request(const std::string& path);  // begins to create it if necessary; null until it is ready
  void Unload(std::string_view suffix);                 // frees all sounds whose paths end with the suffix; they must not be in use

 private:
  std::map<std::string, LoadedSound> loaded;
  std::map<std::string, Shared<ResourceRequest<Sound>>> pending;
};

}  // namespace engine
