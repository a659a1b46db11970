#pragma once
#include "engine/physics/Shapes.h"

namespace engine::physics {

struct MeshHit {
  float fraction;           // of the way; given: only nearer ones count
  btVector3 normal, point;  // of a ray in the mesh's own space, without a point; of a shape in the world
  int triangle = -1;        // none: nothing nearer was hit
};

// The nearest triangle whose front a ray meets; both ends in the mesh's own space.
void CastRayAtMesh(const MeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit);

// The nearest triangle whose front stops a shape that stands before it. against: 0 to 1, see Wanted.
void CastShapeAtMesh(const MeshShape& mesh, const btTransform& at, const btConvexShape& shape, const btTransform& from,
    const btVector3& way, float against, MeshHit& hit);

}  // namespace engine::physics
