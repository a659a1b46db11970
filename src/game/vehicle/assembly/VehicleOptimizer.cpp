#include "game/vehicle/assembly/VehicleOptimizer.h"
#include "engine/render/DrawnMesh.h"
#include "game/race/effects/FxDoor.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Mesh, engine::MeshRenderer, engine::Ref;

namespace KovraEngine::Vehicles {

// True for pieces that can come loose or that are marked to stay unchanged.
static bool MustStaySeparate(engine::SceneObject& piece) {
  if (piece.Get<FxDoor>(engine::Scope::Ancestors, engine::Inactive::Include)) return true;
  const auto components = piece.All<engine::Component>(engine::Scope::Ancestors, engine::Inactive::Include);
  return std::ranges::any_of(
      components, [](const auto& component) { return dynamic_cast<IVehicleTemplateAddon*>(component.Get()); });
}

void VehicleOptimizer::Optimize(Vehicle& vehicle) {
  Ref<engine::Transform> body = vehicle.Visuals()->BodyTransform();
  if (!body) return;
  std::map<engine::Material*, std::vector<Ref<MeshRenderer>>> groups;
  for (Ref<MeshRenderer> renderer : body->object->All<MeshRenderer>(engine::Scope::Descendants)) {
    if (MustStaySeparate(*renderer->object)) continue;
    const bool isLeaf = renderer->object->Children().empty() && renderer->object->Components().size() == 2;
    if (isLeaf && renderer->mesh && !renderer->mesh->triangles.empty())
      groups[renderer->SharedMaterial().Get()].push_back(renderer);
  }
  const engine::Matrix4 toBody = glm::inverse(body->LocalToWorld());
  for (auto& [material, renderers] : groups) {
    if (renderers.size() < 2) {
      Mesh& single = *renderers.front()->mesh;  // the model's generator leaves level-of-detail meshes to the optimiser
      if (!single.nextLod) engine::AddLodsLater(single);
      continue;
    }
    engine::Owned<Mesh> merged(new Mesh);
    merged->name = "(Combined)" + renderers.front()->mesh->name;
    for (Ref<MeshRenderer> renderer : renderers)
      engine::Append(*merged, *renderer->mesh, toBody * renderer->object->Transform()->LocalToWorld());
    merged->Changed();
    engine::AddLodsLater(*merged);
    Ref<MeshRenderer> combined = engine::SceneObject::Create(renderers.front()->object->name, body->object)->Add<MeshRenderer>();
    combined->mesh = VehicleAssetManager::Own(std::move(merged), *combined->object);
    combined->materials = renderers.front()->materials;
    combined->castsShadow = renderers.front()->castsShadow;
    combined->receivesShadow = renderers.front()->receivesShadow;
    combined->SetPropertyBlock(renderers.front()->GetPropertyBlock());
    for (Ref<MeshRenderer> renderer : renderers) renderer->object->Destroy();
  }
  vehicle.RefreshMeshRendererList();
}

}  // namespace KovraEngine::Vehicles
