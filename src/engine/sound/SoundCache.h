#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Pointers.h"
#include "engine/sound/AudioOutput.h"

namespace engine {

template <class T> class ResourceRequest;

struct LoadedSound {
  std::vector<Recording> layers;                  // without their samples, unless it is an engine
  std::vector<std::unique_ptr<AudioClip>> clips;  // for each layer, unless it is an engine
  std::unique_ptr<AudioClip> introduction;        // loop before the cue
  bool IsEngine() const { return layers.size() > 1 && layers[0].revolutions > 0; }
};

// All sounds on the device, not only those of the bank that AudioHost::LoadBank loads. They are created in the background when they
// are first requested.
class SoundCache {
 public:
  const LoadedSound* Find(const std::string& path);  // null while it is being created
  void Unload(std::string_view suffix);              // frees all sounds whose paths end with the suffix; they must not be in use

 private:
  std::map<std::string, LoadedSound> loaded;
  std::map<std::string, Shared<ResourceRequest<Sound>>> pending;
};

}  // namespace engine
