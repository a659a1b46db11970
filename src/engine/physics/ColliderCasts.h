#pragma once
#include "engine/physics/ShapeMotion.h"
#include "engine/physics/Solid.h"

// Rays and shapes cast at a single collider. See Casts.h for casts at all colliders. Vectors are in world coordinates.
namespace engine::physics {

// A collider, with its shape and its current pose.
struct CastTarget {
  Collider& collider;
  const btCollisionShape& shape;
  const btTransform transform;      // of the shape
  btCollisionObject& bulletObject;  // belongs to the body or static collider

  // child: index of the collider in the solid
  CastTarget(const Solid& solid, int child)
      : collider(*solid.colliders[size_t(child)]),
        shape(solid.ShapeOf(child)),
        transform(solid.TransformOf(child)),
        bulletObject(solid.object) {}
};

struct CastHit {
  float fraction = 1;            // where the path hits the collider: 0 at its beginning, 1 at its end
  btVector3 point;               // where the ray or the shape touches the collider
  btVector3 normal;              // unit length, away from the surface
  int triangle = -1;             // index of the triangle that was hit; -1: the collider isn't a mesh
  Collider* collider = nullptr;  // null: nothing was hit
};

// Each cast only replaces `nearest` if it finds a nearer hit.
void CastRayAtCollider(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest);
void CastShapeAtCollider(const CastTarget& target, const ShapeMotion& motion, CastHit& nearest);

}  // namespace engine::physics
