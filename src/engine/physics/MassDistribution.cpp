#include "engine/physics/MassDistribution.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include "engine/core/Maths.h"

namespace engine::physics {

float MassDistribution::Add(const btConvexShape& shape, const btTransform& transform) {
  const float previousVolume = volume;
  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE)
    AddSphere(transform.getOrigin(), static_cast<const btSphereShape&>(shape).getRadius());
  else AddHull(*static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron(), transform);
  return volume - previousVolume;
}

void MassDistribution::AddSphere(const btVector3& center, float radius) {
  const float sphereVolume = 4 / 3.f * Pi * radius * radius * radius;
  const float spread = sphereVolume * radius * radius / 5;  // in a sphere around the origin, the mean of x² is r² / 5
  volume += sphereVolume;
  positions += center * sphereVolume;
  squares += center * center * sphereVolume + btVector3(spread, spread, spread);
}

// Divides each face into triangles, which form tetrahedrons with the centre of the hull.
void MassDistribution::AddHull(const btConvexPolyhedron& hull, const btTransform& transform) {
  const btVector3 apex = transform * hull.m_localCenter;
  const auto corner = [&](int index) { return transform * hull.m_vertices[index]; };
  for (int f = 0; f < hull.m_faces.size(); ++f) {
    const btAlignedObjectArray<int>& corners = hull.m_faces[f].m_indices;
    for (int i = 2; i < corners.size(); ++i) AddTetrahedron(apex, corner(corners[0]), corner(corners[i - 1]), corner(corners[i]));
  }
}

// For the squares, a tetrahedron is equivalent to five points: each corner has 1/20 of its volume, and the centre has the rest.
void MassDistribution::AddTetrahedron(const btVector3& apex, const btVector3& a, const btVector3& b, const btVector3& c) {
  const float partVolume = std::abs((a - apex).dot((b - apex).cross(c - apex))) / 6;
  const float cornerVolume = partVolume / 20;
  const float centerVolume = partVolume * .8f;
  const btVector3 center = (apex + a + b + c) / 4;
  volume += partVolume;
  positions += center * partVolume;
  squares += apex * apex * cornerVolume + a * a * cornerVolume + b * b * cornerVolume + c * c * cornerVolume +
      center * center * centerVolume;
}

btVector3 MassDistribution::Center() const { return volume > 0 ? positions / volume : btVector3(0, 0, 0); }

// Ignores the products of inertia, since the solver only takes three numbers. This is exact for bodies that are symmetrical about
// their own axes.
btVector3 MassDistribution::Inertia() const {
  if (volume <= 0) return {1, 1, 1};  // a body without colliders
  const btVector3 center = Center();
  // Mean square of the distance from the centre along an axis. Rounding errors can make it negative.
  const auto variance = [&](int axis) { return std::max(0.f, squares[axis] / volume - center[axis] * center[axis]); };
  btVector3 inertia(variance(1) + variance(2), variance(0) + variance(2), variance(0) + variance(1));
  constexpr float minInertia = 1e-6f;  // m²; above 0, since the solver needs the inverse
  inertia.setMax({minInertia, minInertia, minInertia});
  return inertia;
}

}  // namespace engine::physics
