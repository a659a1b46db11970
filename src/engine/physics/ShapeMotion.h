#pragma once
#include "engine/physics/Bullet.h"

namespace engine::physics {

// The path of a moving shape. Decides which surfaces stop it.
struct ShapeMotion {
  const btVector3 path;     // m
  const float minApproach;  // m; a shape that approaches a surface by less than this only grazes it, and passes
  // minCosine: surfaces stop the shape if the cosine of the angle between the path and their reversed normal is at least this; 0:
  // every surface in the shape's way stops it
  ShapeMotion(const btVector3& path, float minCosine) : path(path), minApproach(minCosine * path.length()) {}
  // Returns true if a surface stops the shape. normal: away from the surface; fraction: share of the path up to the contact
  bool IsStoppedBy(const btVector3& normal, float fraction) const {
    const bool startsInside = fraction <= 0;  // a shape that starts inside may move out again
    const bool isGrazing = normal.dot(path) > -minApproach;
    return !startsInside && !isGrazing;
  }
};

}  // namespace engine::physics
