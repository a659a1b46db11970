/*
 * Fills and empties the cache; a failed load is logged but not stored, so the next Load of that
 * path tries again.
 */
#include "game/boot/GamePlayResourceCache.h"
#include "engine/core/Log.h"

using namespace engine;

Static<std::map<std::string, Ref<Object>>> GamePlayResourceCache::Cache;

void GamePlayResourceCache::Store(const std::string& path, Ref<Object> resource) {
  if (resource) Cache[path] = resource;
  else LogWarning("Failed to load asset at path: " + path);
}

void GamePlayResourceCache::Clear() {
  // Unloads first, while the map still holds the references.
  for (auto& [path, resource] : Cache) Resources::Unload(resource);
  Cache.clear();
}
