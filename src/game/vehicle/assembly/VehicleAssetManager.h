#pragma once
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"

namespace KovraEngine::Vehicles {

// Knows which models of parts are worn. What no car wears any more stays while it is among the last few, and then goes from memory.
class VehicleAssetManager {
 public:
  static constexpr size_t mostIdle = 24;                                                    // models: two or three cars
  static void Register(engine::SceneObject& copy, engine::Ref<engine::SceneObject> model);  // worn as long as the copy is there
  static engine::Ref<engine::Mesh> Own(engine::Owned<engine::Mesh> mesh, engine::SceneObject& by);  // goes with it
  static void UnloadIdle(size_t most = 0);  // all but the last few that were worn
  static size_t Loaded();
};

}  // namespace KovraEngine::Vehicles
