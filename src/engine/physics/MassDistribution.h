#pragma once
#include <btBulletDynamicsCommon.h>

namespace engine::physics {

// The mass distribution of a body: Add accumulates its shapes.
struct MassDistribution {
  float volume = 0;                                     // m³
  btVector3 firstMoment{0, 0, 0};                       // sum of volume * centre
  btMatrix3x3 secondMoment{0, 0, 0, 0, 0, 0, 0, 0, 0};  // sum of volume * p pᵀ over all points p, about the origin
  // shape: a sphere, or one with faces that were computed (btConvexPolyhedron)
  void Add(const btConvexShape& shape, const btTransform& transform);
  btVector3 Center() const { return volume > 0 ? firstMoment / volume : btVector3(0, 0, 0); }
  btVector3 Inertia() const;  // m², about the three axes through the centre, for a mass of 1
};

}  // namespace engine::physics
