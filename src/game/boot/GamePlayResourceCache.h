#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/core/Static.h"
#include "engine/render/Texture.h"
#include "engine/storage/Resources.h"

// Caches the resources that a race loads by path, until its road is removed. A path holds one resource: requested as another type,
// it gives none. Failed loads aren't cached.
class GamePlayResourceCache {
 public:
  template <class T> static engine::Ref<T> Load(const std::string& path) {
    if (!DoesCacheExist(path)) Store(path, engine::Resources::Load<T>(path));
    return LoadIfExists<T>(path);
  }
  static engine::Ref<engine::Texture> LoadSprite(const std::string& path) { return Load<engine::Texture>(path); }
  template <class T> static engine::Ref<T> LoadIfExists(const std::string& path) {  // never loads
    const auto found = Cache.find(path);
    return found == Cache.end() ? nullptr : found->second.template As<T>();
  }
  template <class T> static std::vector<engine::Ref<T>> LoadAll(const std::string& folder) {  // not cached
    return engine::Resources::LoadAll<T>(folder);
  }
  // Returns none if the resource is cached already.
  template <class T> static engine::Shared<engine::ResourceRequest<T>> LoadASync(const std::string& path) {
    return DoesCacheExist(path) ? nullptr : engine::Resources::LoadAsync<T>(path);
  }
  static bool DoesCacheExist(const std::string& path) { return Cache.contains(path); }
  static void Clear();

 private:
  static void Store(const std::string& path, engine::Ref<engine::Object> resource);
  static engine::Static<std::map<std::string, engine::Ref<engine::Object>>> Cache;
};
