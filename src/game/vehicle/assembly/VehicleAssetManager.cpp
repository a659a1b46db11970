#include "game/vehicle/assembly/VehicleAssetManager.h"
#include <list>
#include "engine/core/Static.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

struct UsedModel {
  Ref<SceneObject> model;
  std::shared_ptr<void> users;
};
static engine::Static<std::list<UsedModel>> usedModels;  // most recently used first

struct ModelUser : engine::Component {
  std::shared_ptr<void> users;
};
struct MeshOwner : engine::Component {
  engine::Owned<engine::Mesh> mesh;
};

void VehicleAssetManager::Register(SceneObject& copy, Ref<SceneObject> model) {
  auto found = std::ranges::find(usedModels, model, &UsedModel::model);
  if (found == usedModels.end()) found = usedModels.insert(usedModels.begin(), {model, std::make_shared<int>()});
  else usedModels.splice(usedModels.begin(), usedModels, found);
  copy.Add<ModelUser>()->users = found->users;
  UnloadIdle(maxIdle);
}

Ref<engine::Mesh> VehicleAssetManager::Own(engine::Owned<engine::Mesh> mesh, SceneObject& owner) {
  const Ref<MeshOwner> component = owner.Add<MeshOwner>();
  component->mesh = std::move(mesh);
  return component->mesh.get();
}

void VehicleAssetManager::UnloadIdle(size_t maxRemaining) {
  size_t idle = 0;
  std::erase_if(usedModels, [&](const UsedModel& entry) {
    if (entry.model) {
      if (entry.users.use_count() > 1) return false;
      ++idle;
      if (idle <= maxRemaining) return false;
    }
    engine::Resources::Unload(entry.model);
    return true;
  });
}
size_t VehicleAssetManager::Loaded() { return usedModels.size(); }

}  // namespace KovraEngine::Vehicles
