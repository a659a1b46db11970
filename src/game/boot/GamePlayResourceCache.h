#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/core/Static.h"
#include "engine/render/Texture.h"
#include "engine/storage/Resources.h"

// Caches resources by their path until the road of the race is removed. The game clears it, but doesn't fill it yet.
class GamePlayResourceCache {
 public:
  static void Clear();  // called when the road is removed

  // ---- not called by the game yet

  // Load, LoadSprite and LoadIfExists return null if the resource doesn't exist, or was cached as another type.
  template <class T> static engine::Ref<T> Load(const std::string& path) {
    if (!DoesCacheExist(path)) Store(path, engine::Resources::Load<T>(path));
    return LoadIfExists<T>(path);
  }
  static engine::Ref<engine::Texture> LoadSprite(const std::string& path) { return Load<engine::Texture>(path); }

  static bool DoesCacheExist(const std::string& path) { return Cache.contains(path); }  // true if the path is cached
  template <class T> static engine::Ref<T> LoadIfExists(const std::string& path) {      // only searches the cache
    const auto found = Cache.find(path);
    return found == Cache.end() ? nullptr : found->second.template As<T>();
  }

  // LoadAll and LoadASync don't add to the cache. LoadASync returns null for cached resources, so call LoadIfExists first.
  template <class T> static std::vector<engine::Ref<T>> LoadAll(const std::string& folder) {
    return engine::Resources::LoadAll<T>(folder);
  }
  template <class T> static engine::Shared<engine::ResourceRequest<T>> LoadASync(const std::string& path) {
    return DoesCacheExist(path) ? nullptr : engine::Resources::LoadAsync<T>(path);
  }

 private:
  static void Store(const std::string& path, engine::Ref<engine::Object> resource);
  static engine::Static<std::map<std::string, engine::Ref<engine::Object>>> Cache;
};
