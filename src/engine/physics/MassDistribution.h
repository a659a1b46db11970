#pragma once
#include "engine/physics/Bullet.h"

namespace engine::physics {

// Computes a body's centre of mass and inertia from its shapes, which all have the same density.
struct MassDistribution {
  float volume = 0;                                     // m³
  btVector3 firstMoment{0, 0, 0};                       // sum of volume * centre
  btMatrix3x3 secondMoment{0, 0, 0, 0, 0, 0, 0, 0, 0};  // sum of volume * p pᵀ over all points p, about the origin
  // shape: a btSphereShape, or a polyhedron on which initializePolyhedralFeatures was called
  void Add(const btConvexShape& shape, const btTransform& transform);
  btVector3 Center() const { return volume > 0 ? firstMoment / volume : btVector3(0, 0, 0); }
  btVector3 Inertia() const;  // m², about the three axes through the centre, for a mass of 1

 private:
  void AddPart(float partVolume, const btVector3& center, const btMatrix3x3& partSecondMoment);
  void AddSphere(const btVector3& center, float radius);
  void AddTetrahedron(const btVector3& apex, const btVector3& a, const btVector3& b, const btVector3& c);
  void AddHull(const btConvexPolyhedron& hull, const btTransform& transform);
};

}  // namespace engine::physics
