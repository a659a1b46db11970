// Meshes that live as long as the models that they belong to, and the soft shadow below cars.
#include "content/cars/ModelPieces.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/render/DrawnMesh.h"

using namespace engine;

namespace content {

struct ModelMesh {
  Ref<SceneObject> model;
  Owned<Mesh> mesh;
};

// Owns the meshes of all generated models.
static Static<std::vector<ModelMesh>> modelMeshes;

Mesh* KeepMesh(Ref<SceneObject> model, Owned<Mesh> mesh) {
  mesh->Changed();
  mesh->vertices.shrink_to_fit();
  mesh->triangles.shrink_to_fit();
  return modelMeshes.emplace_back(ModelMesh{model, std::move(mesh)}).mesh.get();
}

static const EveryFrame dropMeshesOfDestroyedModels([] {
  constexpr int interval = 60;  // frames
  if (Clock::frame % interval == 0) std::erase_if(modelMeshes, [](const ModelMesh& kept) { return !kept.model; });
});

Ref<MeshRenderer> AddPiece(SceneObject& model, const char* name, Owned<Mesh> mesh, MeshUse use) {
  if (mesh->triangles.empty()) return nullptr;
  mesh->name = name;
  const Ref<MeshRenderer> renderer = SceneObject::Create(name, &model)->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(&model, std::move(mesh));
  renderer->castsShadow = false;
  const bool hasLods = bool(renderer->mesh->nextLod);  // some makers have added them already
  if (use != MeshUse::Mergeable && !hasLods) AddLodsLater(*renderer->mesh);
  if (use == MeshUse::OnlyDrawn) KeepOnGpuOnly(*renderer->mesh);
  return renderer;
}

Ref<Projector> AddSoftShadow(SceneObject& model, Vector2 size, float centerZ) {
  constexpr float height = .3f;            // m; from higher up, the shadow would fall on the bonnets of low cars
  constexpr float reach = 2;               // m downwards, for cars that jump
  constexpr float relativeLength = 1.45f;  // length of the shadow, relative to the car
  constexpr float relativeAspect = 1.1f;   // ratio of the shadow's width to its length, relative to the car
  const Ref<Projector> shadow = SceneObject::Create("Shadow", &model)->Add<Projector>();
  shadow->object->Transform()->SetLocalPosition({0, height, centerZ});
  shadow->object->Transform()->SetLocalEulerAngles({90, 0, 0});  // looks down
  shadow->orthographicSize = size.y * relativeLength / 2;
  shadow->aspectRatio = size.x / size.y * relativeAspect;
  shadow->farClipPlane = reach;
  return shadow;
}

}  // namespace content
