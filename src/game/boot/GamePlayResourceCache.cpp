#include "game/boot/GamePlayResourceCache.h"
#include "engine/core/Log.h"

using namespace engine;

Static<std::map<std::string, Ref<Object>>> GamePlayResourceCache::Cache;

void GamePlayResourceCache::Keep(const std::string& path, Ref<Object> loaded) {
  if (loaded) Cache[path] = loaded;
  else LogWarning("Failed to load asset at path: " + path);
}

void GamePlayResourceCache::Clear() {
  for (auto& [path, loaded] : Cache) Resources::Unload(loaded);
  Cache.clear();
}
