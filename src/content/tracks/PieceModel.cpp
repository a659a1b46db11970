#include "content/tracks/PieceModel.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/DrawnMesh.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

using Kovra::RoadSurfaceType;

namespace content {

static RoadSurfaceType SurfaceTypeOf(Surface surface, Area area) {
  switch (surface) {
    case Surface::Water: return RoadSurfaceType::Water;
    case Surface::Snow: return RoadSurfaceType::Ice;
    case Surface::Track: return area == Area::Ice ? RoadSurfaceType::Ice : RoadSurfaceType::Dirt;
    case Surface::Ground:
    case Surface::Strata: return RoadSurfaceType::Dirt;
    default: return RoadSurfaceType::Asphalt;
  }
}

// Makes a collider for each kind of ground, from the road's triangles with that surface.
static void SplitGroundByType(PieceModel& model) {
  const Mesh& road = *model.piece.road;
  std::map<RoadSurfaceType, std::map<uint32_t, uint32_t>> vertexIndices;  // indices of the road's vertices in each collider
  for (size_t i = 0; i + 2 < road.triangles.size(); i += 3) {
    const RoadSurfaceType surfaceType = SurfaceTypeOf(Surface(int(road.vertices[road.triangles[i]].surface)), model.piece.area);
    Owned<Mesh>& ground = model.ground[surfaceType];
    if (!ground) {
      ground.reset(new Mesh);
      ground->name = "ground";
    }
    for (size_t k = i; k < i + 3; ++k) {
      const auto [entry, isNew] = vertexIndices[surfaceType].try_emplace(road.triangles[k], uint32_t(ground->vertices.size()));
      if (isNew) ground->vertices.push_back(road.vertices[road.triangles[k]]);
      ground->triangles.push_back(entry->second);
    }
  }
  for (auto& [surfaceType, ground] : model.ground) ground->Changed();
}

static void KeepAllLodsOnGpuOnly(Mesh* mesh) {
  for (; mesh; mesh = mesh->nextLod.get()) KeepOnGpuOnly(*mesh);
}

Piece MakePieceNamed(const std::string& pieceName) {
  const PieceRecipe recipe = ReadPieceName(pieceName);
  const bool isTransition = recipe.role == PieceRecipe::Role::Transition;
  return isTransition ? MakeTransition(recipe.area, recipe.next, /*variant=*/1)
                      : MakePiece(recipe.area, recipe.shape, recipe.variant);
}

static const std::string modelFolder = "Track/Model/";

static const ResourceMaker models(
    modelFolder + "*",
    [](const std::string& path) {
      Owned<PieceModel> model(new PieceModel);
      model->piece = MakePieceNamed(BaseName(path));
      SplitGroundByType(*model);
      // From here on, these meshes are only drawn, so their vertices aren't needed in memory.
      for (Mesh* mesh : {model->piece.road.get(), model->piece.land.get(), model->piece.scenery.get()}) KeepAllLodsOnGpuOnly(mesh);
      return model;
    },
    ResourceSource::OnAnyThread);

std::string ModelPath(const std::string& pieceName) { return modelFolder + pieceName; }
Ref<PieceModel> LoadModel(const std::string& pieceName) { return engine::Resources::Load<PieceModel>(ModelPath(pieceName)); }
const Piece& LoadPiece(const std::string& pieceName) { return LoadModel(pieceName)->piece; }

// ---- ground

// Raises `highest` to the mesh's surface above or below a position, if that is higher.
static void RaiseToSurface(const Mesh& mesh, Vector3 position, std::optional<GroundPoint>& highest) {
  // Twice the area between an edge and the position, seen from above. Its sign tells on which side of the edge the position is.
  const auto side = [&](Vector3 a, Vector3 b) { return (b.x - a.x) * (position.z - a.z) - (b.z - a.z) * (position.x - a.x); };
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const Vector3 a = mesh.vertices[mesh.triangles[i]].position;
    const Vector3 b = mesh.vertices[mesh.triangles[i + 1]].position;
    const Vector3 c = mesh.vertices[mesh.triangles[i + 2]].position;
    // Each edge forms a smaller triangle with the position. These areas are the weights of the opposite corners.
    const float ab = side(a, b), bc = side(b, c), ca = side(c, a), total = ab + bc + ca;
    const bool isInside = total != 0 && ab * total >= 0 && bc * total >= 0 && ca * total >= 0;
    if (!isInside) continue;
    const Vector3 point = (a * bc + b * ca + c * ab) / total, normal = Normalized(Cross(b - a, c - a));
    if (!highest || point.y > highest->position.y) highest = GroundPoint{point, normal.y < 0 ? -normal : normal};
  }
}

std::optional<GroundPoint> GroundAt(const std::string& pieceName, Vector3 position) {
  const Ref<PieceModel> model = LoadModel(pieceName);
  std::optional<GroundPoint> highest;
  for (const auto& [surfaceType, ground] : model->ground) RaiseToSurface(*ground, position, highest);
  RaiseToSurface(*model->piece.outside, position, highest);
  return highest;
}

Ref<engine::PhysicMaterial> GroundMaterial(RoadSurfaceType surface) {
  static engine::Static<std::map<RoadSurfaceType, Owned<engine::PhysicMaterial>>> materials;
  Owned<engine::PhysicMaterial>& material = materials[surface];
  if (!material) {
    material.reset(new engine::PhysicMaterial);
    material->name = engine::EnumNames<RoadSurfaceType>::Of(surface);
  }
  return material.get();
}

}  // namespace content
