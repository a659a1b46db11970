#pragma once
#include <functional>
#include "engine/physics/ColliderCasts.h"
#include "engine/physics/Solver.h"

// Rays and shapes cast at all colliders. Vectors are in world coordinates. Only for source files of this folder.
namespace engine::physics {

struct CastFilter {
  int mask = -1;  // a bit for each layer; -1: all layers
  Triggers triggers = Triggers::Hit;
  // If set, the cast only hits what can stop this collider. It ignores triggers, dynamic bodies, and colliders that don't collide
  // with `mover`.
  const Collider* mover = nullptr;

  bool Accepts(const Collider& collider) const;
};

// Each cast returns the nearest hit.
CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter);
CastHit CastShape(const ShapeMotion& motion, const CastFilter& filter);

// Calls `callback` for each accepted collider whose bounding box the path crosses.
void ForEachOnPath(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(const CastTarget& target)>& callback);

}  // namespace engine::physics
