#pragma once
#include "engine/physics/BoxTree.h"
#include "engine/physics/PaddedShape.h"
#include "engine/physics/ScaledMesh.h"

namespace engine::physics {

// A mesh, and Bullet's view of it. They are in a base class, so that they exist before Bullet's shape.
struct MeshShapeData {
  explicit MeshShapeData(ScaledMesh&& from);
  ScaledMesh mesh;
  btTriangleIndexVertexArray view;
};

// The shape of a collider that is a triangle mesh. All searches for its triangles use a BoxTree instead of Bullet's own tree.
class MeshShape final : MeshShapeData, public Padded<btBvhTriangleMeshShape> {
 public:
  explicit MeshShape(ScaledMesh&& from);

  // Passes the triangles on the path of a moving box to `test`, roughly the nearest first. The search ends at the fraction `end` of
  // the path, which `test` may lower meanwhile. halfSize: of the box; all vectors are in the mesh's own space
  void TestTriangles(
      const btVector3& from, const btVector3& to, const btVector3& halfSize, btTriangleCallback& test, const float& end) const;
  void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override;

 private:
  const BoxTree tree;
};

// Returns the shape for a mesh of that scale: the same for each call, as long as it is in use. Returns null and logs an error if
// the mesh is invalid.
std::shared_ptr<btCollisionShape> TriangleMeshShape(const Mesh& mesh, Vector3 scale);

}  // namespace engine::physics
