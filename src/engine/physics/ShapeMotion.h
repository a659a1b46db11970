#pragma once
#include "engine/physics/Bullet.h"

namespace engine::physics {

// A convex shape that moves along a straight path without rotating. Vectors are in world coordinates.
struct ShapeMotion {
  const btConvexShape& shape;
  const btTransform start;
  const btVector3 path;     // m, from the start to the end
  const float minApproach;  // m; a surface that the whole path approaches by less is only grazed, and doesn't stop the shape

  // minCosine: the shape grazes a surface if the cosine of the angle between its path and the reversed normal is below this value.
  // 0: every surface in the way stops it.
  ShapeMotion(const btConvexShape& shape, const btTransform& start, const btVector3& path, float minCosine = 0)
      : shape(shape), start(start), path(path), minApproach(minCosine * path.length()) {}

  btTransform End() const { return btTransform(start.getBasis(), start.getOrigin() + path); }

  // Returns true if a surface stops the shape. normal: away from the surface; fraction: share of the path up to the contact
  bool IsStoppedBy(const btVector3& normal, float fraction) const {
    const bool startsInside = fraction <= 0;  // a shape that starts inside may move out again
    const bool isGrazing = normal.dot(path) > -minApproach;
    return !startsInside && !isGrazing;
  }
};

}  // namespace engine::physics
