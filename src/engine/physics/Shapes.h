#pragma once
#include <array>
#include <memory>
#include "engine/core/Mesh.h"
#include "engine/physics/BoxTree.h"
#include "engine/physics/Bullet.h"

// The solver library's shapes. Only for source files of this folder.
namespace engine::physics {

std::shared_ptr<btCollisionShape> BoxShape(Vector3 size);
std::shared_ptr<btCollisionShape> SphereShape(float radius);
// Returns a triangle mesh of that scale, solid from the front only. Calls with the same mesh and scale return the same shape. For
// an invalid mesh, logs an error and returns null.
std::shared_ptr<btCollisionShape> TriangleMeshShape(const Mesh& mesh, Vector3 scale);
// Returns the convex hull of a mesh, with 64 vertices at most.
std::shared_ptr<btCollisionShape> HullShape(const Mesh& mesh, Vector3 scale);

// The result of TriangleMeshShape. All searches for its triangles use Tree(); the library's own tree is never built.
class MeshShape : public btBvhTriangleMeshShape {
 public:
  MeshShape(btTriangleIndexVertexArray& triangles);
  const BoxTree& Tree() const { return tree; }
  std::array<btVector3, 3> Corners(int triangle) const;
  void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override;

 private:
  const btIndexedMesh& part;  // the mesh's vertices and triangles
  const BoxTree tree;
};

// Returns a copy of a shape that is smaller by `inset` (m) on each side.
std::unique_ptr<btConvexShape> Shrink(const btConvexShape& shape, float inset);

// Returns the point of a shape that is furthest in a direction, both in world coordinates.
inline btVector3 FurthestPoint(const btConvexShape& shape, const btTransform& transform, const btVector3& direction) {
  const btVector3 localDirection = direction * transform.getBasis();  // the same as the inverse rotation times the direction
  return transform * shape.localGetSupportingVertex(localDirection);
}

}  // namespace engine::physics
