#include "game/vehicle/assembly/VehicleAssetManager.h"
#include <list>
#include "engine/core/Static.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

static constexpr size_t maxIdleModels = 24;  // enough for two or three cars

// Component on each copy of a model. All copies of a model share a token. Its use count shows whether any copy still exists.
struct ModelUser : engine::Component {
  std::shared_ptr<void> token;
};

struct UsedModel {
  Ref<SceneObject> model;  // null if it was unloaded
  std::shared_ptr<void> token;
  bool IsIdle() const { return model && token.use_count() == 1; }  // no copy of the model holds the token any more
};
static engine::Static<std::list<UsedModel>> usedModels;  // most recently used first

void VehicleAssetManager::Register(SceneObject& copy, Ref<SceneObject> model) {
  auto found = std::ranges::find(usedModels, model, &UsedModel::model);
  if (found == usedModels.end()) found = usedModels.insert(usedModels.begin(), {model, std::make_shared<int>()});
  else usedModels.splice(usedModels.begin(), usedModels, found);
  copy.Add<ModelUser>()->token = found->token;
  UnloadIdle(maxIdleModels);
}

void VehicleAssetManager::UnloadIdle(size_t maxRemaining) {
  size_t idleCount = 0;
  for (const UsedModel& entry : usedModels) {
    if (!entry.IsIdle()) continue;
    ++idleCount;
    if (idleCount > maxRemaining) engine::Resources::Unload(entry.model);
  }
  usedModels.remove_if([](const UsedModel& entry) { return !entry.model; });
}

}  // namespace KovraEngine::Vehicles
