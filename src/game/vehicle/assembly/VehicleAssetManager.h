#pragma once
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"

namespace KovraEngine::Vehicles {

// Keeps track of the part models in use. Up to maxIdle models that no car uses any more stay in memory: the most recently used
// ones. Also stores meshes that were made for a single object.
class VehicleAssetManager {
 public:
  static constexpr size_t maxIdle = 24;  // enough for two or three cars
  // Counts the model as used while the copy exists.
  static void Register(engine::SceneObject& copy, engine::Ref<engine::SceneObject> model);
  // Makes the object own the mesh, which is destroyed together with it.
  static engine::Ref<engine::Mesh> Own(engine::Owned<engine::Mesh> mesh, engine::SceneObject& owner);
  static void UnloadIdle(size_t maxRemaining = 0);  // unloads unused models, except for the most recently used ones
};

}  // namespace KovraEngine::Vehicles
