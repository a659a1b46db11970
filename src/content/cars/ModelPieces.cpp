// Meshes that live as long as the models that they belong to.
#include "content/cars/ModelPieces.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/render/DrawnMesh.h"

using namespace engine;

namespace content {

struct ModelMesh {
  Ref<SceneObject> model;
  Owned<Mesh> mesh;
};

static Static<std::vector<ModelMesh>> modelMeshes;

Mesh* KeepMesh(Ref<SceneObject> model, Owned<Mesh> mesh) {
  mesh->Changed();
  mesh->vertices.shrink_to_fit();
  mesh->triangles.shrink_to_fit();
  return modelMeshes.emplace_back(ModelMesh{model, std::move(mesh)}).mesh.get();
}

static const EveryFrame dropMeshes([] {
  if (Clock::frame % 60 == 0) std::erase_if(modelMeshes, [](const ModelMesh& kept) { return !kept.model; });
});

Ref<MeshRenderer> AddPiece(SceneObject& model, const char* name, Owned<Mesh> mesh, PieceMesh use) {
  if (mesh->triangles.empty()) return nullptr;
  mesh->name = name;
  const Ref<MeshRenderer> renderer = SceneObject::Create(name, &model)->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(&model, std::move(mesh));
  renderer->castsShadow = false;
  const bool hasLods = bool(renderer->mesh->nextLod);
  if (use != PieceMesh::Mergeable && !hasLods) AddLodsLater(*renderer->mesh);
  if (use == PieceMesh::OnlyDrawn) KeepOnGpuOnly(*renderer->mesh);
  return renderer;
}

}  // namespace content
