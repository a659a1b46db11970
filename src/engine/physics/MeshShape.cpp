#include "engine/physics/MeshShape.h"
#include <unordered_map>

namespace engine::physics {

static BoxTree BuildTriangleTree(const ScaledMesh& mesh) {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(size_t(mesh.TriangleCount()));
  for (int i = 0; i < mesh.TriangleCount(); ++i) {
    const auto corners = mesh.Corners(i);
    const Float4 a = ToFloat4(corners[0]);
    const Float4 b = ToFloat4(corners[1]);
    const Float4 c = ToFloat4(corners[2]);
    boxes.push_back({.low = Min(a, Min(b, c)), .high = Max(a, Max(b, c))});
  }
  return BoxTree(boxes);
}

MeshShapeData::MeshShapeData(ScaledMesh&& from)
    : mesh(std::move(from)),
      view(mesh.TriangleCount(), mesh.triangles.data(), int(3 * sizeof(int)), int(mesh.vertices.size()), mesh.vertices[0].m_floats,
          int(sizeof(btVector3))) {}

MeshShape::MeshShape(ScaledMesh&& from)
    : MeshShapeData(std::move(from)),
      Padded<btBvhTriangleMeshShape>(&view, /*useQuantizedAabbCompression=*/true, /*buildBvh=*/false),
      tree(BuildTriangleTree(mesh)) {}

void MeshShape::TestTriangles(
    const btVector3& from, const btVector3& to, const btVector3& halfSize, btTriangleCallback& test, const float& end) const {
  tree.VisitNearestFirst(from, to, halfSize, end, [&](int triangle) {
    auto corners = mesh.Corners(triangle);
    test.processTriangle(corners.data(), /*partId=*/0, triangle);
    return end;
  });
}

// A box that stays in its place touches all triangles within it.
void MeshShape::processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const {
  const btVector3 center = (low + high) / 2;
  TestTriangles(center, center, (high - low) / 2, *callback, /*end=*/1);
}

std::shared_ptr<btCollisionShape> TriangleMeshShape(const Mesh& mesh, Vector3 scale) {
  struct CachedShape {
    Identity mesh;
    uint32_t version;
    Vector3 scale;
    std::weak_ptr<btCollisionShape> shape;
  };
  static std::unordered_map<uint32_t, std::vector<CachedShape>> cache;  // by the slot of the mesh's Identity
  std::vector<CachedShape>& cachedShapes = cache[mesh.Id().slot];
  std::erase_if(cachedShapes, [](const CachedShape& cached) { return cached.shape.expired(); });
  for (const CachedShape& cached : cachedShapes)
    if (cached.mesh == mesh.Id() && cached.version == mesh.version && cached.scale == scale) return cached.shape.lock();

  std::optional<ScaledMesh> scaledMesh = ScaledMesh::Make(mesh, scale);
  if (!scaledMesh) return nullptr;
  const auto shape = std::make_shared<MeshShape>(std::move(*scaledMesh));
  cachedShapes.push_back({mesh.Id(), mesh.version, scale, shape});
  return shape;
}

}  // namespace engine::physics
