#pragma once
#include <memory>
#include "engine/core/Mesh.h"
#include "engine/physics/Bullet.h"

// Bullet's convex shapes. See MeshShape.h for triangle meshes. Only for source files of this folder.
namespace engine::physics {

inline constexpr int MaxHullVertices = 64;

// Shapes that are very thin get a thickness of 1 cm. All sizes are in metres.
std::shared_ptr<btCollisionShape> BoxShape(Vector3 size);
std::shared_ptr<btCollisionShape> SphereShape(float radius);
// Returns the convex hull of a mesh, simplified to MaxHullVertices. Returns null and logs an error if the mesh is invalid.
std::shared_ptr<btCollisionShape> HullShape(const Mesh& mesh, Vector3 scale);

// Returns a copy of a shape that is smaller by `inset` (m) on each side. Thin shapes keep a third of their thickness.
std::unique_ptr<btConvexShape> Shrink(const btConvexShape& shape, float inset);

// Returns the point of a shape that is furthest in a direction, both in world coordinates.
inline btVector3 FurthestPoint(const btConvexShape& shape, const btTransform& transform, const btVector3& direction) {
  const btVector3 localDirection = direction * transform.getBasis();  // the same as the inverse rotation times the direction
  return transform * shape.localGetSupportingVertex(localDirection);
}

}  // namespace engine::physics
