/*
 * Looks up keys and simulated failures in one JSON asset.
 */
#include "game/services/external/ServiceKeys.h"
#include <algorithm>
#include "engine/core/Assets.h"
#include "engine/core/Value.h"

static const engine::Value& ServicesFile() {
  // Read at the first call and then kept, so later changes to the file have no effect during the
  // run.
  static const engine::Value file = engine::ReadJson(engine::ReadAsset("services.json"));
  return file;
}

std::string ServiceKey(const std::string& name) { return ServicesFile()[name].AsText(); }
bool SimulatesFailure(const std::string& name) {
  return std::ranges::any_of(ServicesFile()["failing"].AsList(), [&](auto& failing) { return failing.AsText() == name; });
}
