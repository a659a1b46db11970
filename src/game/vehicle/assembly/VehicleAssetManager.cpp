#include "game/vehicle/assembly/VehicleAssetManager.h"
#include <list>
#include "engine/core/Static.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

struct UsedModel {
  Ref<SceneObject> model;
  std::shared_ptr<void> users;  // points to nothing of use; its use count is the number of copies in the game, plus one
};
static engine::Static<std::list<UsedModel>> usedModels;  // most recently used first

struct ModelUser : engine::Component {
  std::shared_ptr<void> users;  // see UsedModel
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
  size_t idleCount = 0;
  for (auto entry = usedModels.begin(); entry != usedModels.end();) {
    const bool isIdle = entry->users.use_count() == 1;
    if (entry->model && isIdle) ++idleCount;
    const bool isKept = entry->model && (!isIdle || idleCount <= maxRemaining);
    if (isKept) {
      ++entry;
      continue;
    }
    engine::Resources::Unload(entry->model);
    entry = usedModels.erase(entry);
  }
}
size_t VehicleAssetManager::Loaded() { return usedModels.size(); }

}  // namespace KovraEngine::Vehicles
