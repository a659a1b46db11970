#include "engine/physics/MassDistribution.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include "engine/core/Maths.h"

namespace engine::physics {

// Returns the second moment of a point with this volume: volume * v vᵀ.
static btMatrix3x3 SecondMoment(const btVector3& v, float volume) {
  return btMatrix3x3(v.x() * v.x(), v.x() * v.y(), v.x() * v.z(), v.y() * v.x(), v.y() * v.y(), v.y() * v.z(), v.z() * v.x(),
             v.z() * v.y(), v.z() * v.z()) *
      volume;
}

void MassDistribution::AddPart(float partVolume, const btVector3& center, const btMatrix3x3& partSecondMoment) {
  volume += partVolume;
  firstMoment += center * partVolume;
  secondMoment += partSecondMoment;
}

void MassDistribution::AddSphere(const btVector3& center, float radius) {
  const float sphereVolume = 4 / 3.f * Pi * radius * radius * radius;
  const float diagonal = sphereVolume * radius * radius / 5;  // the mean of x² in a sphere is r²/5
  AddPart(sphereVolume, center, SecondMoment(center, sphereVolume) + btMatrix3x3(diagonal, 0, 0, 0, diagonal, 0, 0, 0, diagonal));
}

// A tetrahedron has the same second moment as five points: one at each corner with 1/20 of its volume, and one in its centre with
// the rest.
void MassDistribution::AddTetrahedron(const btVector3& apex, const btVector3& a, const btVector3& b, const btVector3& c) {
  const float partVolume = std::abs((a - apex).dot((b - apex).cross(c - apex))) / 6;
  const btVector3 center = (apex + a + b + c) / 4;
  const float cornerVolume = partVolume / 20;
  const float centerVolume = partVolume * .8f;
  AddPart(partVolume, center,
      SecondMoment(apex, cornerVolume) + SecondMoment(a, cornerVolume) + SecondMoment(b, cornerVolume) +
          SecondMoment(c, cornerVolume) + SecondMoment(center, centerVolume));
}

// Divides each face into triangles, which form tetrahedrons with the centre of the hull.
void MassDistribution::AddHull(const btConvexPolyhedron& hull, const btTransform& transform) {
  const btVector3 apex = transform * hull.m_localCenter;
  const auto corner = [&](int index) { return transform * hull.m_vertices[index]; };
  for (int f = 0; f < hull.m_faces.size(); ++f) {
    const auto& corners = hull.m_faces[f].m_indices;
    for (int i = 2; i < corners.size(); ++i) AddTetrahedron(apex, corner(corners[0]), corner(corners[i - 1]), corner(corners[i]));
  }
}

void MassDistribution::Add(const btConvexShape& shape, const btTransform& transform) {
  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE)
    return AddSphere(transform.getOrigin(), static_cast<const btSphereShape&>(shape).getRadius());
  // All other shapes are boxes and hulls, whose faces Shapes.cpp has computed.
  AddHull(*static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron(), transform);
}

// Ignores the products of inertia, since the solver only takes three numbers. This is exact for bodies that are symmetrical about
// their own axes.
btVector3 MassDistribution::Inertia() const {
  if (volume <= 0) return {1, 1, 1};  // a body without colliders
  const btVector3 center = Center();
  const auto variance = [&](int axis) { return std::max(0.f, secondMoment[axis][axis] / volume - center[axis] * center[axis]); };
  const btVector3 inertia(variance(1) + variance(2), variance(0) + variance(2), variance(0) + variance(1));
  constexpr float minInertia = 1e-6f;  // m²; above 0, since the solver needs the inverse
  return {std::max(inertia.x(), minInertia), std::max(inertia.y(), minInertia), std::max(inertia.z(), minInertia)};
}

}  // namespace engine::physics
