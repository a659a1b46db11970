#pragma once
#include <unordered_map>
#include <unordered_set>
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// Knows which cars show which mesh, and lets go of a mesh with its last car.
class VehicleAssetManager {
 public:
  static void Register(engine::Ref<Vehicle> vehicle, engine::Ref<engine::Mesh> mesh);
  static void Register(engine::Ref<Vehicle> vehicle, engine::Ref<engine::SceneObject> root);           // all meshes below it
  static void Unload(engine::Ref<Vehicle> vehicle, engine::Ref<engine::Mesh> mesh);
  static void Unload(engine::Ref<Vehicle> vehicle, engine::Ref<engine::SceneObject> root);
  static engine::Ref<engine::Mesh> Own(engine::Owned<engine::Mesh> combined, engine::Ref<Vehicle> vehicle);     // one made for this car
  static void Clear() { users.clear(); }               // forgets who shows what

 private:
  static engine::Static<std::unordered_map<engine::Ref<engine::Mesh>, std::unordered_set<engine::Ref<Vehicle>>>> users;
  static engine::Static<std::vector<engine::Owned<engine::Mesh>>> combined;
};

}  // namespace KovraEngine::Vehicles
