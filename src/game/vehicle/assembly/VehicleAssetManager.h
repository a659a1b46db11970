#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine::Vehicles {

// Unloads models of car parts that no car uses any more. Those that were used last stay in memory, so that they needn't be loaded
// again if a car soon gets the same part.
class VehicleAssetManager {
 public:
  // Counts the model as used while the copy exists. VehicleVisuals calls it for each copy that it puts on a car.
  static void Register(engine::SceneObject& copy, engine::Ref<engine::SceneObject> model);
  // Unloads the unused models. maxRemaining: how many may stay in memory, beginning with the last used one
  static void UnloadIdle(size_t maxRemaining = 0);
};

}  // namespace KovraEngine::Vehicles
