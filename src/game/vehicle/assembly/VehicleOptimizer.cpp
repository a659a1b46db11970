#include "game/vehicle/assembly/VehicleOptimizer.h"
#include "engine/render/DrawnMesh.h"
#include "game/race/effects/FxDoor.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleAssetManager.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Mesh, engine::MeshRenderer, engine::Ref;

namespace KovraEngine::Vehicles {

// Returns true for pieces that can come loose, and for attachments such as turrets (IVehicleTemplateAddon).
static bool MustStaySeparate(engine::SceneObject& piece) {
  if (piece.Get<FxDoor>(engine::Scope::Ancestors, engine::Inactive::Include)) return true;
  const auto components = piece.All<engine::Component>(engine::Scope::Ancestors, engine::Inactive::Include);
  return std::ranges::any_of(
      components, [](const auto& component) { return dynamic_cast<IVehicleTemplateAddon*>(component.Get()); });
}

// True for objects that consist of a mesh only, besides their transform.
static bool IsPlainMesh(const MeshRenderer& renderer) {
  constexpr size_t rendererAndTransform = 2;
  const bool hasOtherComponents = renderer.object->Components().size() > rendererAndTransform;
  return !hasOtherComponents && renderer.object->Children().empty() && renderer.mesh && !renderer.mesh->triangles.empty();
}

// Merges pieces with the same material into one mesh. VehicleMaterials gives all these pieces the same properties, so the mesh uses
// the properties of the first piece.
static void Merge(const std::vector<Ref<MeshRenderer>>& pieces, engine::Transform& body) {
  const MeshRenderer& first = *pieces.front();
  const engine::Matrix4 toBody = glm::inverse(body.LocalToWorld());
  engine::Owned<Mesh> merged(new Mesh);
  merged->name = "(Combined)" + first.mesh->name;
  for (const Ref<MeshRenderer>& piece : pieces)
    engine::Append(*merged, *piece->mesh, toBody * piece->object->Transform()->LocalToWorld());
  merged->Changed();
  engine::AddLodsLater(*merged);

  const Ref<MeshRenderer> combined = engine::SceneObject::Create(first.object->name, body.object)->Add<MeshRenderer>();
  combined->mesh = VehicleAssetManager::Own(std::move(merged), *combined->object);
  combined->materials = first.materials;
  combined->castsShadow = first.castsShadow;
  combined->receivesShadow = first.receivesShadow;
  combined->SetPropertyBlock(first.GetPropertyBlock());
  for (const Ref<MeshRenderer>& piece : pieces) piece->object->Destroy();
}

void VehicleOptimizer::Optimize(Vehicle& vehicle) {
  const Ref<engine::Transform> body = vehicle.Visuals()->BodyTransform();
  if (!body) return;
  // In the order in which the materials appear, so that a car's pieces are always the same
  std::vector<std::pair<engine::Material*, std::vector<Ref<MeshRenderer>>>> groups;
  const auto groupOf = [&](engine::Material* material) -> std::vector<Ref<MeshRenderer>>& {
    for (auto& [key, pieces] : groups)
      if (key == material) return pieces;
    return groups.emplace_back(material, std::vector<Ref<MeshRenderer>>()).second;
  };
  for (Ref<MeshRenderer> renderer : body->object->All<MeshRenderer>(engine::Scope::Descendants))
    if (!MustStaySeparate(*renderer->object) && IsPlainMesh(*renderer))
      groupOf(renderer->SharedMaterial().Get()).push_back(renderer);

  for (const auto& [material, pieces] : groups) {
    if (pieces.size() > 1) {
      Merge(pieces, *body);
      continue;
    }
    // A single piece isn't merged, but also needs simpler meshes for larger distances.
    Mesh& single = *pieces.front()->mesh;
    if (!single.nextLod) engine::AddLodsLater(single);
  }
  vehicle.RefreshMeshRendererList();
}

}  // namespace KovraEngine::Vehicles
