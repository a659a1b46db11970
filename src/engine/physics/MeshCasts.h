#pragma once
#include "engine/physics/ColliderCasts.h"

// The parts of CastRayAtCollider and CastShapeAtCollider for colliders with a MeshShape. Only the front of its triangles is hit.
namespace engine::physics {

void CastRayAtMesh(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest);
void CastShapeAtMesh(const CastTarget& target, const ShapeMotion& motion, CastHit& nearest);

}  // namespace engine::physics
