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

// A sound that is ready to be played.
struct LoadedSound {
  // The recordings. Only those of engines still have their samples, for an EngineVoice. All others are played from `clips`.
  std::vector<Recording> layers;
  std::vector<std::unique_ptr<AudioClip>> clips;  // one for each layer; empty for an engine
  std::unique_ptr<AudioClip> introduction;        // only for music: see Recording::introductionSeconds
  bool IsEngine() const { return !layers.empty() && layers[0].revolutions > 0; }
};

// All sounds that are loaded into the sound device. They are created in the background when they are first requested.
class SoundCache {
 public:
  // Begins to create the sound if necessary. Returns null until it is ready; the result has no layers if there is no such
  // recording. The pointer is valid until Unload.
  const LoadedSound* Request(const std::string& path);
  // Frees all sounds whose paths end with the suffix, such as "@V8" for those of a bank. They must not be in use.
  void Unload(std::string_view suffix);

 private:
  std::map<std::string, LoadedSound> loaded;
  std::map<std::string, Shared<ResourceRequest<Sound>>> pending;
};

}  // namespace engine
