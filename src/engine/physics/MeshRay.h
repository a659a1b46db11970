#pragma once
#include <btBulletDynamicsCommon.h>

namespace engine::physics {

struct MeshHit {
  float fraction;                                      // of the ray; given: only nearer ones count
  btVector3 normal;                                    // in the mesh's own space
  int triangle = -1;                                   // none: nothing nearer was hit
};

// The nearest triangle whose front a ray meets; both ends in the mesh's own space.
void CastRayAtMesh(const btBvhTriangleMeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit);

}  // namespace engine::physics
