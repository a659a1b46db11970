#pragma once
#include <functional>
#include "engine/physics/Solver.h"

// Rays and shapes cast against colliders. Only for source files of this folder.
namespace engine::physics {

struct CastFilter {
  int mask = -1;  // a bit for each layer
  Triggers triggers = Triggers::Hit;
  // If set, the cast only hits what can stop this collider. It ignores triggers, dynamic bodies, and colliders that don't collide
  // with `mover`.
  const Collider* mover = nullptr;
  // Shapes ignore surfaces that they only graze: those for which the cosine between the motion and the reversed normal is below
  // this value. 0: ignores none; 1: ignores all except for exactly frontal ones. Rays don't use this value.
  float minCosine = 0;
  bool Accepts(const Collider& collider) const;
};

struct CastHit {
  float fraction = 1;            // where the path hits something: 0 at its beginning, 1 at its end
  btVector3 point;               // in world coordinates
  btVector3 normal;              // unit length, away from the surface
  int triangle = -1;             // index of the triangle that was hit; -1: the collider isn't a mesh
  Collider* collider = nullptr;  // null: nothing was hit
};

// A single collider.
struct CastTarget {
  Solid& solid;
  int child;              // index of the collider in solid.colliders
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
// Calls `callback` for each accepted collider whose bounding box the path crosses.
void ForEachOnPath(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(const CastTarget& target)>& callback);

}  // namespace engine::physics
