#include "game/vehicle/assembly/VehicleAssetManager.h"
#include <list>
#include "engine/core/Static.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

struct UsedModel {
  Ref<SceneObject> model;
  std::shared_ptr<void> useCounter;  // shared by all copies in the game: its use count is their number plus one
};
static engine::Static<std::list<UsedModel>> usedModels;  // most recently used first

struct ModelUser : engine::Component {
  std::shared_ptr<void> useCounter;  // see UsedModel
};

void VehicleAssetManager::Register(SceneObject& copy, Ref<SceneObject> model) {
  auto found = std::ranges::find(usedModels, model, &UsedModel::model);
  if (found == usedModels.end()) found = usedModels.insert(usedModels.begin(), {model, std::make_shared<int>()});
  else usedModels.splice(usedModels.begin(), usedModels, found);
  copy.Add<ModelUser>()->useCounter = found->useCounter;
  UnloadIdle(maxIdle);
}

struct MeshOwner : engine::Component {
  engine::Owned<engine::Mesh> mesh;
};

Ref<engine::Mesh> VehicleAssetManager::Own(engine::Owned<engine::Mesh> mesh, SceneObject& owner) {
  const Ref<MeshOwner> component = owner.Add<MeshOwner>();
  component->mesh = std::move(mesh);
  return component->mesh.get();
}

void VehicleAssetManager::UnloadIdle(size_t maxRemaining) {
  size_t idleCount = 0;
  for (auto entry = usedModels.begin(); entry != usedModels.end();) {
    if (!entry->model) {  // the model was unloaded elsewhere
      entry = usedModels.erase(entry);
      continue;
    }
    const bool isIdle = entry->useCounter.use_count() == 1;
    if (isIdle) ++idleCount;
    if (!isIdle || idleCount <= maxRemaining) {
      ++entry;
      continue;
    }
    engine::Resources::Unload(entry->model);
    entry = usedModels.erase(entry);
  }
}

}  // namespace KovraEngine::Vehicles
