#pragma once
#include <map>
#include <memory>
#include "engine/core/Pointers.h"
#include "engine/sound/AudioOutput.h"

namespace engine {

template <class T> class ResourceRequest;

struct LoadedSound {
  std::vector<Recording> layers;                  // without their samples, unless it is an engine
  std::vector<std::unique_ptr<AudioClip>> clips;  // for each layer, unless it is an engine
  std::unique_ptr<AudioClip> introduction;        // what comes before the cue
  bool IsEngine() const { return layers.size() > 1 && layers[0].revolutions > 0; }
};

// The sounds that the device holds. They are made when they are first asked for, in the background.
class SoundBank {
 public:
  const LoadedSound* Find(const std::string& path);  // none: it is still being made
  void Drop(std::string_view ending);                // all whose paths end so; nobody may play them any more

 private:
  std::map<std::string, LoadedSound> loaded;
  std::map<std::string, Shared<ResourceRequest<Sound>>> awaited;
};

}  // namespace engine
