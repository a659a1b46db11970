/*
 * Looks names up in services.json, which is read once, at the first call.
 */
#include "services/outside/ServiceKeys.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"

std::string ServiceKey(const std::string& name) {
  static const engine::Value keys = engine::ReadJson(engine::ReadAsset("services.json"));
  return keys[name].AsText();
}
