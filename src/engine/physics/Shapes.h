#pragma once
#include <btBulletDynamicsCommon.h>
#include "engine/core/Mesh.h"
#include "engine/physics/BoxTree.h"

// The solver library's shapes. Only for source files of this folder.
namespace engine::physics {

std::shared_ptr<btCollisionShape> BoxShape(Vector3 size);
std::shared_ptr<btCollisionShape> BallShape(float radius);
// A mesh of that scale, solid from the front only; those alike share one. None: it has no triangles, which is logged.
std::shared_ptr<btCollisionShape> HollowShape(const Mesh& mesh, Vector3 scale);
// Its hull, of 64 corners at most.
std::shared_ptr<btCollisionShape> HullShape(const Mesh& mesh, Vector3 scale);

// What HollowShape makes. All that looks for triangles does so in this tree; the library's own is never made.
class MeshShape : public btBvhTriangleMeshShape {
 public:
  MeshShape(btTriangleIndexVertexArray& triangles);
  const BoxTree& Tree() const { return tree; }
  std::array<btVector3, 3> Corners(int triangle) const;
  void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override;

 private:
  const btIndexedMesh& part;
  const BoxTree tree;
};

// How the matter in a body is spread; it adds up.
struct Matter {
  float volume = 0;                               // m³
  btVector3 moment{0, 0, 0};                      // volume * centre
  btMatrix3x3 spread{0, 0, 0, 0, 0, 0, 0, 0, 0};  // sum of volume * point * point, about the origin
  void Add(const btConvexShape& shape, const btTransform& at);
  btVector3 Center() const { return volume > 0 ? moment / volume : btVector3(0, 0, 0); }
  btVector3 Inertia() const;  // about the centre and the three axes, of a mass of 1
};

// The same, smaller by that much on each side.
std::unique_ptr<btConvexShape> Core(const btConvexShape& shape, float less);

}  // namespace engine::physics
