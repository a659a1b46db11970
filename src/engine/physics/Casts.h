#pragma once
#include <functional>
#include "engine/physics/Solver.h"

// Rays and shapes cast against colliders. Only for source files of this folder.
namespace engine::physics {

struct CastFilter {
  int mask = -1;  // a bit for each layer
  Triggers triggers = Triggers::Hit;
  // If set: only what can stop this collider: no triggers, no dynamic bodies, and no layers that it doesn't collide with.
  const Collider* mover = nullptr;
  float minCosine = 0;  // 0 to 1; shapes (not rays) pass surfaces that they only graze; 1: only a frontal impact counts
  bool Accepts(const Collider& collider) const;
};

struct CastHit {
  float fraction = 1;  // where the path hits something: 0 at its beginning, 1 at its end
  btVector3 point;
  btVector3 normal;
  int triangle = -1;             // index of the triangle that was hit; -1: the shape isn't a mesh
  Collider* collider = nullptr;  // null: nothing was hit
};

// A single collider.
struct CastTarget {
  Solid& solid;
  int child;              // its index in the solid
  btTransform transform;  // position and rotation of the collider's shape, in world coordinates

  Collider& GetCollider() const { return *solid.colliders[size_t(child)]; }
  const btCollisionShape& Shape() const { return solid.ShapeOf(child); }
};

// Return the nearest hit. Positions are in world coordinates.
CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter);
CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& motion, const CastFilter& filter);
// Tests a single collider; a nearer hit replaces `nearest`.
void CastRayAtCollider(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest);
void CastShapeAtCollider(const CastTarget& target, const btConvexShape& shape, const btTransform& from, const btVector3& motion,
    float minCosine, CastHit& nearest);
// Calls `callback` for each accepted collider whose bounding box is on the path.
void ForEachOnPath(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(const CastTarget& target)>& callback);

}  // namespace engine::physics
