#pragma once
#include "engine/physics/Bullet.h"

namespace engine::physics {

// Computes a body's centre of mass and inertia from its shapes, which all have the same density.
class MassDistribution {
 public:
  // Adds a shape, and returns its volume in m³. shape: a sphere, or a box or hull on which initializePolyhedralFeatures was called
  float Add(const btConvexShape& shape, const btTransform& transform);

  btVector3 Center() const;
  btVector3 Inertia() const;  // m², about the three axes through the centre, for a mass of 1

 private:
  void AddSphere(const btVector3& center, float radius);
  void AddHull(const btConvexPolyhedron& hull, const btTransform& transform);
  void AddTetrahedron(const btVector3& apex, const btVector3& a, const btVector3& b, const btVector3& c);

  // Sums over all parts of the volume
  float volume = 0;              // m³
  btVector3 positions{0, 0, 0};  // position * volume
  btVector3 squares{0, 0, 0};    // (x², y², z²) * volume
};

}  // namespace engine::physics
