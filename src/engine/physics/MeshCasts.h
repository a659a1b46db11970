#pragma once
#include "engine/physics/Shapes.h"

namespace engine::physics {

struct MeshHit {
  float fraction;     // where the path hits the mesh: 0 at its beginning, 1 at its end; on input: only nearer hits count
  btVector3 normal;   // normal of the triangle: for a ray, in the mesh's own space; for a moving shape, in world coordinates
  btVector3 point;    // only of a shape, in world coordinates
  int triangle = -1;  // -1: no nearer hit
};

// Finds the nearest triangle whose front a ray hits; both ends are in the mesh's own space.
void CastRayAtMesh(const MeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit);

// Finds the nearest triangle whose front stops a shape. minCosine: see CastFilter.
void CastShapeAtMesh(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
    const btVector3& motion, float minCosine, MeshHit& hit);

// Decides which surfaces stop a moving shape.
struct ShapeMotion {
  const btVector3& motion;  // m
  const float minApproach;  // m; shapes that get less closer to a surface than this only graze it
  ShapeMotion(const btVector3& motion, float minCosine) : motion(motion), minApproach(minCosine * motion.length()) {}
  bool IsStoppedBy(const btVector3& normal, float fraction) const {
    const bool startsInside = fraction <= 0;
    const bool isGrazing = normal.dot(motion) > -minApproach;
    return !startsInside && !isGrazing;
  }
};

}  // namespace engine::physics
