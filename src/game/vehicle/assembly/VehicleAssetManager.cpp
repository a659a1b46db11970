#include "game/vehicle/assembly/VehicleAssetManager.h"
#include <list>
#include "engine/core/Static.h"
#include "engine/storage/Resources.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

struct WornModel {
  Ref<SceneObject> model;
  std::shared_ptr<void> wearers;
};
static engine::Static<std::list<WornModel>> worn;  // the last one that was put on comes first

struct Wearer : engine::Component {
  std::shared_ptr<void> of;
};
struct MeshOwner : engine::Component {
  engine::Owned<engine::Mesh> mesh;
};

void VehicleAssetManager::Register(SceneObject& copy, Ref<SceneObject> model) {
  auto found = std::ranges::find(worn, model, &WornModel::model);
  if (found == worn.end()) found = worn.insert(worn.begin(), {model, std::make_shared<int>()});
  else worn.splice(worn.begin(), worn, found);
  copy.Add<Wearer>()->of = found->wearers;
  UnloadIdle(mostIdle);
}

Ref<engine::Mesh> VehicleAssetManager::Own(engine::Owned<engine::Mesh> mesh, SceneObject& by) {
  return (by.Add<MeshOwner>()->mesh = std::move(mesh)).get();
}

void VehicleAssetManager::UnloadIdle(size_t most) {
  size_t idle = 0;
  std::erase_if(worn, [&](const WornModel& one) {
    if (one.model && (one.wearers.use_count() > 1 || ++idle <= most)) return false;
    engine::Resources::Unload(one.model);
    return true;
  });
}
size_t VehicleAssetManager::Loaded() { return worn.size(); }

}  // namespace KovraEngine::Vehicles
