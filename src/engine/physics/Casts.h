#pragma once
#include "engine/physics/Solver.h"

// Rays and shapes cast against colliders. Only for source files of this folder.
namespace engine::physics {

struct Wanted {
  int mask = -1;
  Triggers triggers = Triggers::Hit;
  const Collider* mover = nullptr;  // given: only what stands in its way and still
  float against = 0;                // 0 to 1; a shape passes by surfaces that it meets more aslant
  bool Takes(const Collider& collider) const;
};

struct CastHit {
  float fraction = 1;  // of the way
  btVector3 point, normal;
  int triangle = -1;
  Collider* collider = nullptr;  // none: nothing was hit
};

CastHit CastRay(const btVector3& from, const btVector3& to, const Wanted& wanted);
CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& way, const Wanted& wanted);
// Against one collider: better hits replace the nearest.
void CastRayAt(Solid& solid, int child, const btTransform& at, const btVector3& from, const btVector3& to, CastHit& nearest);
void CastShapeAt(Solid& solid, int child, const btTransform& at, const btConvexShape& shape, const btTransform& from,
    const btVector3& way, float against, CastHit& nearest);
// Calls for each wanted collider whose solid's box lies on the way.
void EachOnWay(const btVector3& from, const btVector3& to, const Wanted& wanted,
    const std::function<void(Solid& solid, int child, const btTransform& at)>& call);

}  // namespace engine::physics
