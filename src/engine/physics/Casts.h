#pragma once
#include "engine/physics/Solver.h"

// Rays and shapes cast against colliders. Only for source files of this folder.
namespace engine::physics {

struct CastFilter {
  int mask = -1;
  Triggers triggers = Triggers::Hit;
  const Collider* mover = nullptr;  // if set: only colliders that it can collide with, except triggers and dynamic bodies
  float minCosine = 0;              // minimum cosine of the angle of impact: shapes pass surfaces that they only graze
  bool Accepts(const Collider& collider) const;
};

struct CastHit {
  float fraction = 1;  // share of the way
  btVector3 point, normal;
  int triangle = -1;
  Collider* collider = nullptr;  // null: nothing was hit
};

CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter);
CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& way, const CastFilter& filter);
// Tests a single collider; a nearer hit replaces `nearest`.
void CastRayAt(Solid& solid, int child, const btTransform& at, const btVector3& from, const btVector3& to, CastHit& nearest);
void CastShapeAt(Solid& solid, int child, const btTransform& at, const btConvexShape& shape, const btTransform& from,
    const btVector3& way, float minCosine, CastHit& nearest);
// Calls `call` for each accepted collider whose bounding box is on the way.
void EachOnWay(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(Solid& solid, int child, const btTransform& at)>& call);

}  // namespace engine::physics
