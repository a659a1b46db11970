#pragma once
#include <btBulletDynamicsCommon.h>

namespace engine::physics {

// The mass distribution of a body: Add accumulates its shapes.
struct MassDistribution {
  float volume = 0;                                     // m³
  btVector3 moment{0, 0, 0};                            // sum of volume * centre
  btMatrix3x3 secondMoment{0, 0, 0, 0, 0, 0, 0, 0, 0};  // sum of volume * point * point, about the origin
  void Add(const btConvexShape& shape, const btTransform& transform);
  btVector3 Center() const { return volume > 0 ? moment / volume : btVector3(0, 0, 0); }
  btVector3 Inertia() const;  // about the three axes through the centre, for a mass of 1
};

}  // namespace engine::physics
