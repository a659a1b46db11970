#include "game/vehicle/assembly/VehicleOptimizer.h"
#include "engine/render/DrawnMesh.h"
#include "game/race/effects/FxDoor.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Inactive, engine::Mesh, engine::MeshRenderer, engine::Ref, engine::Scope;

namespace KovraEngine::Vehicles {

using Pieces = std::vector<Ref<MeshRenderer>>;

// ---- choosing pieces

// Returns true for pieces that can come loose, and for attachments such as turrets.
static bool MustStaySeparate(engine::SceneObject& piece) {
  const bool canComeLoose = bool(piece.Get<FxDoor>(Scope::Ancestors, Inactive::Include));
  const bool isAttachment = bool(piece.Get<IVehicleTemplateAddon>(Scope::Ancestors, Inactive::Include));
  return canComeLoose || isAttachment;
}

// Returns true for objects that consist of a mesh only, besides their transform.
static bool IsPlainMesh(const MeshRenderer& renderer) {
  constexpr size_t rendererAndTransform = 2;
  const bool hasOtherComponents = renderer.object->Components().size() > rendererAndTransform;
  return !hasOtherComponents && renderer.object->Children().empty() && renderer.mesh && !renderer.mesh->triangles.empty();
}

// Returns the pieces that may be merged, with a list for each material. The lists have the order in which the materials appear, so
// that the same car always gets the same meshes.
static std::vector<Pieces> FindPiecesByMaterial(engine::SceneObject& body) {
  std::vector<Pieces> groups;
  for (Ref<MeshRenderer> piece : body.All<MeshRenderer>(Scope::Descendants)) {
    if (MustStaySeparate(*piece->object) || !IsPlainMesh(*piece)) continue;
    const auto hasSameMaterial = [&](const Pieces& group) { return group.front()->SharedMaterial() == piece->SharedMaterial(); };
    const auto group = std::ranges::find_if(groups, hasSameMaterial);
    if (group != groups.end()) group->push_back(piece);
    else groups.push_back({piece});
  }
  return groups;
}

// ---- merging

struct MeshOwner : engine::Component {
  engine::Owned<Mesh> mesh;  // destroyed together with the object
};

// Merges pieces with the same material into one mesh. VehicleMaterials gives all these pieces the same properties, so the mesh uses
// the properties of the first piece.
static void Merge(const Pieces& pieces, engine::Transform& body) {
  const MeshRenderer& first = *pieces.front();
  const engine::Matrix4 toBody = glm::inverse(body.LocalToWorld());
  engine::Owned<Mesh> merged(new Mesh);
  merged->name = "(Combined)" + first.mesh->name;
  for (const Ref<MeshRenderer>& piece : pieces)
    engine::Append(*merged, *piece->mesh, toBody * piece->object->Transform()->LocalToWorld());
  merged->Changed();
  engine::AddLodsLater(*merged);

  const Ref<MeshRenderer> combined = engine::SceneObject::Create(first.object->name, body.object)->Add<MeshRenderer>();
  combined->mesh = merged.get();
  combined->object->Add<MeshOwner>()->mesh = std::move(merged);
  combined->materials = first.materials;
  combined->castsShadow = first.castsShadow;
  combined->receivesShadow = first.receivesShadow;
  combined->SetPropertyBlock(first.GetPropertyBlock());
  for (const Ref<MeshRenderer>& piece : pieces) piece->object->Destroy();
}

void VehicleOptimizer::Optimize(Vehicle& vehicle) {
  const Ref<engine::Transform> body = vehicle.Visuals()->BodyTransform();
  if (!body) return;
  for (const Pieces& pieces : FindPiecesByMaterial(*body->object)) {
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
