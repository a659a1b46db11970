#pragma once
#include "engine/physics/Shapes.h"

namespace engine::physics {

// The result of a cast at a mesh. The functions below only replace it by a nearer hit, so the caller has to set `fraction` before:
// to 1, or to that of the nearest hit so far.
struct MeshHit {
  float fraction;     // where the path hits the mesh: 0 at its beginning, 1 at its end
  btVector3 normal;   // in world coordinates
  btVector3 point;    // in world coordinates
  int triangle = -1;  // -1: no nearer hit
};

// Finds the nearest triangle whose front a ray hits. Both ends are in world coordinates.
void CastRayAtMesh(const MeshShape& mesh, const btTransform& transform, const btVector3& from, const btVector3& to, MeshHit& hit);

// Finds the nearest triangle whose front stops a shape. minCosine: see CastFilter.
void CastShapeAtMesh(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
    const btVector3& motion, float minCosine, MeshHit& hit);

}  // namespace engine::physics
