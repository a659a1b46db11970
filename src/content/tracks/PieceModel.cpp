#include "content/tracks/PieceModel.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/DrawnMesh.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"

using Kovra::RoadSurfaceType;

namespace content {

Piece MakePieceNamed(const std::string& pieceName) {
  const PieceRecipe recipe = ReadPieceName(pieceName);
  if (recipe.role == PieceRecipe::Role::Transition) return MakeTransition(recipe.area, recipe.nextArea);
  return MakePiece(recipe.area, recipe.shape, recipe.variant);
}

// ---- pieces as resources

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

// Copies the road's triangles into a collider for each kind of surface.
static void AddGroundColliders(PieceModel& model) {
  const Mesh& road = *model.piece.road;
  for (size_t i = 0; i + 2 < road.triangles.size(); i += 3) {
    const uint32_t* const corners = &road.triangles[i];
    const Surface surface = Surface(int(road.vertices[corners[0]].surface));  // the same at all three corners
    Owned<Mesh>& ground = model.ground[SurfaceTypeOf(surface, model.piece.area)];
    if (!ground) ground.reset(new Mesh);
    ground->triangles.insert(ground->triangles.end(), corners, corners + 3);
  }
  for (auto& [surfaceType, ground] : model.ground) {
    ground->name = "ground";
    ground->vertices = road.vertices;
    ground->Weld();  // removes the vertices of other surfaces
  }
}

static void KeepAllLodsOnGpuOnly(Mesh* mesh) {
  for (; mesh; mesh = mesh->nextLod.get()) KeepOnGpuOnly(*mesh);
}

static const std::string modelFolder = "Track/Model/";

static const ResourceMaker models(
    modelFolder + "*",
    [](const std::string& path) {
      Owned<PieceModel> model(new PieceModel);
      model->piece = MakePieceNamed(BaseName(path));
      AddGroundColliders(*model);
      // From here on, these meshes are only drawn, so their vertices aren't needed in memory.
      for (Mesh* mesh : {model->piece.road.get(), model->piece.land.get(), model->piece.scenery.get()}) KeepAllLodsOnGpuOnly(mesh);
      return model;
    },
    ResourceSource::OnAnyThread);

std::string ModelPath(const std::string& pieceName) { return modelFolder + pieceName; }
Ref<PieceModel> LoadModel(const std::string& pieceName) { return engine::Resources::Load<PieceModel>(ModelPath(pieceName)); }
const Piece& LoadPiece(const std::string& pieceName) { return LoadModel(pieceName)->piece; }

// ---- the ground

// Returns the point of a triangle above or below a position, or nothing if the position is beside the triangle.
static std::optional<GroundPoint> PointOnTriangle(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& position) {
  // Twice the area between an edge and the position, seen from above. Its sign tells on which side of the edge the position is.
  const auto areaAt = [&](const Vector3& from, const Vector3& to) {
    return (to.x - from.x) * (position.z - from.z) - (to.z - from.z) * (position.x - from.x);
  };
  const float ab = areaAt(a, b), bc = areaAt(b, c), ca = areaAt(c, a);
  const float total = ab + bc + ca;
  const bool isInside = total != 0 && ab * total >= 0 && bc * total >= 0 && ca * total >= 0;
  if (!isInside) return std::nullopt;

  const Vector3 point = (a * bc + b * ca + c * ab) / total;  // each corner counts as much as the area opposite to it
  const Vector3 normal = Normalized(Cross(b - a, c - a));
  return GroundPoint{point, normal.y < 0 ? -normal : normal};
}

std::optional<GroundPoint> GroundAt(const std::string& pieceName, Vector3 position) {
  const Ref<PieceModel> model = LoadModel(pieceName);
  std::vector<const Mesh*> meshes;
  for (const auto& [surfaceType, ground] : model->ground) meshes.push_back(ground.get());
  meshes.push_back(model->piece.outside.get());

  std::optional<GroundPoint> highest;
  for (const Mesh* mesh : meshes)
    for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
      const auto corner = [&](size_t k) { return mesh->vertices[mesh->triangles[i + k]].position; };
      const std::optional<GroundPoint> point = PointOnTriangle(corner(0), corner(1), corner(2), position);
      if (point && (!highest || point->position.y > highest->position.y)) highest = point;
    }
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
