#include "engine/sound/SoundCache.h"
#include "engine/storage/Resources.h"

namespace engine {

// Returns the beginning of a piece of music, which repeats until the game gives the cue.
static Recording IntroductionOf(const Recording& music) {
  const auto begin = music.samples.begin();
  const auto end = begin + std::lround(music.introductionSeconds * Recording::rate) * music.channels;
  return {.samples{begin, end}, .channels = music.channels, .loops = true};
}

// Copies the layers to the sound device, which then plays them by itself.
static void MakeClips(LoadedSound& sound) {
  for (Recording& layer : sound.layers) {
    sound.clips.push_back(std::make_unique<AudioClip>(layer));
    if (layer.introductionSeconds > 0) sound.introduction = std::make_unique<AudioClip>(IntroductionOf(layer));
    layer.samples = std::vector<int16_t>();  // assigning {} would keep the memory
  }
}

const LoadedSound* SoundCache::Request(const std::string& path) {
  if (auto found = loaded.find(path); found != loaded.end()) return &found->second;
  Shared<ResourceRequest<Sound>>& request = pending[path];
  if (!request) request = Resources::LoadAsync<Sound>(path, LoadPriority::High);
  if (!request->IsDone()) return nullptr;

  LoadedSound& sound = loaded[path];  // a missing sound is stored without layers
  if (Ref<Sound> resource = request->Result()) {
    sound.layers = std::move(resource->layers);
    Resources::Unload(resource);  // its layers were moved to this cache
  }
  pending.erase(path);
  if (!sound.IsEngine()) MakeClips(sound);  // an EngineVoice mixes an engine's samples itself
  return &sound;
}

void SoundCache::Unload(std::string_view suffix) {
  const auto hasSuffix = [&](auto& entry) { return entry.first.ends_with(suffix); };
  std::erase_if(loaded, hasSuffix);
  std::erase_if(pending, hasSuffix);
}

}  // namespace engine
