#include "vehicle/assembly/VehicleAssetManager.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "vehicle/assembly/Vehicle.h"

using engine::Mesh, engine::MeshRenderer, engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

engine::Static<std::unordered_map<Ref<Mesh>, std::unordered_set<Ref<Vehicle>>>> VehicleAssetManager::users;
engine::Static<std::vector<engine::Owned<Mesh>>> VehicleAssetManager::combined;

void VehicleAssetManager::Register(Ref<Vehicle> vehicle, Ref<Mesh> mesh) { if (vehicle && mesh) users[mesh].insert(vehicle); }
void VehicleAssetManager::Register(Ref<Vehicle> vehicle, Ref<SceneObject> root) {
  for (Ref<MeshRenderer> renderer : root->All<MeshRenderer>(engine::Reach::Below, true)) Register(vehicle, renderer->mesh);
}
void VehicleAssetManager::Unload(Ref<Vehicle> vehicle, Ref<Mesh> mesh) {
  auto found = vehicle && mesh ? users.find(mesh) : users.end();
  if (found == users.end()) return;
  found->second.erase(vehicle);
  if (!found->second.empty()) return;
  users.erase(found);
  if (!std::erase_if(combined, [&](auto& own) { return own.get() == mesh.Get(); })) engine::Resources::Unload(mesh);
}
void VehicleAssetManager::Unload(Ref<Vehicle> vehicle, Ref<SceneObject> root) {
  for (Ref<MeshRenderer> renderer : root->All<MeshRenderer>(engine::Reach::Below, true)) Unload(vehicle, renderer->mesh);
}
Ref<Mesh> VehicleAssetManager::Own(engine::Owned<Mesh> mesh, Ref<Vehicle> vehicle) {
  combined.push_back(std::move(mesh));
  Register(vehicle, combined.back().get());
  return combined.back().get();
}

}  // namespace KovraEngine::Vehicles
