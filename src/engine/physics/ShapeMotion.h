#pragma once
#include <btBulletDynamicsCommon.h>

namespace engine::physics {

// The path of a moving shape. Decides which surfaces stop it.
struct ShapeMotion {
  const btVector3 path;     // m
  const float minApproach;  // m; a shape that approaches a surface by less than this only grazes it, and passes
  ShapeMotion(const btVector3& path, float minCosine) : path(path), minApproach(minCosine * path.length()) {}
  bool IsStoppedBy(const btVector3& normal, float fraction) const {
    const bool startsInside = fraction <= 0;
    const bool isGrazing = normal.dot(path) > -minApproach;
    return !startsInside && !isGrazing;
  }
};

}  // namespace engine::physics
