#include "engine/sound/SoundCache.h"
#include "engine/storage/Resources.h"

namespace engine {

// Copies the layers to the sound device, which then plays them by itself.
static void MakeClips(LoadedSound& sound) {
  for (Recording& layer : sound.layers) {
    sound.clips.push_back(std::make_unique<AudioClip>(layer));
    if (layer.cue > 0) {  // music waits in a loop of its introduction until the cue is given
      const auto start = layer.samples.begin();
      const auto end = start + std::lround(layer.cue * Recording::rate) * layer.channels;
      sound.introduction = std::make_unique<AudioClip>(Recording{.samples{start, end}, .channels = layer.channels, .loops = true});
    }
    layer.samples = std::vector<int16_t>();  // assigning {} would keep the memory
  }
}

const LoadedSound* SoundCache::Request(const std::string& path) {
  if (auto found = loaded.find(path); found != loaded.end()) return &found->second;
  Shared<ResourceRequest<Sound>>& pendingRequest = pending[path];
  if (!pendingRequest) pendingRequest = Resources::LoadAsync<Sound>(path, LoadPriority::High);
  if (!pendingRequest->IsDone()) return nullptr;
  const Shared<ResourceRequest<Sound>> request = pendingRequest;
  pending.erase(path);

  LoadedSound& sound = loaded[path];  // a missing sound is stored without layers
  if (Ref<Sound> resource = request->Result()) {
    sound.layers = std::move(resource->layers);
    Resources::Unload(resource);  // the device has its own copy
  }
  if (!sound.IsEngine()) MakeClips(sound);  // an EngineVoice mixes an engine's samples itself
  return &sound;
}

void SoundCache::Unload(std::string_view suffix) {
  std::erase_if(loaded, [&](auto& entry) { return entry.first.ends_with(suffix); });
  std::erase_if(pending, [&](auto& entry) { return entry.first.ends_with(suffix); });
}

}  // namespace engine
