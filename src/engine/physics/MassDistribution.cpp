#include "engine/physics/MassDistribution.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include "engine/core/Maths.h"

namespace engine::physics {

// Returns v vᵀ * scale: the second moment of a point with this volume.
static btMatrix3x3 ScaledOuterProduct(const btVector3& v, float scale) {
  return btMatrix3x3(v.x() * v.x(), v.x() * v.y(), v.x() * v.z(), v.y() * v.x(), v.y() * v.y(), v.y() * v.z(), v.z() * v.x(),
             v.z() * v.y(), v.z() * v.z()) *
      scale;
}

void MassDistribution::Add(const btConvexShape& shape, const btTransform& transform) {
  const auto addPart = [&](float partVolume, const btVector3& center, const btMatrix3x3& partSecondMoment) {
    volume += partVolume;
    firstMoment += center * partVolume;
    secondMoment += partSecondMoment;
  };
  const auto addTetrahedron = [&](const btVector3& apex, const btVector3& a, const btVector3& b, const btVector3& c) {
    const float partVolume = std::abs((a - apex).dot((b - apex).cross(c - apex))) / 6;
    const btVector3 center = (apex + a + b + c) / 4;
    // The second moment of a tetrahedron is that of five points: a twentieth of its mass at each corner, the rest in its centre.
    const float cornerVolume = partVolume / 20;
    addPart(partVolume, center,
        ScaledOuterProduct(apex, cornerVolume) + ScaledOuterProduct(a, cornerVolume) + ScaledOuterProduct(b, cornerVolume) +
            ScaledOuterProduct(c, cornerVolume) + ScaledOuterProduct(center, partVolume * .8f));
  };

  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
    const float radius = static_cast<const btSphereShape&>(shape).getRadius();
    const float sphereVolume = 4 / 3.f * Pi * radius * radius * radius;
    const float diagonal = sphereVolume * radius * radius / 5;  // the mean of x² in a sphere is r²/5
    addPart(sphereVolume, transform.getOrigin(),
        ScaledOuterProduct(transform.getOrigin(), sphereVolume) + btMatrix3x3(diagonal, 0, 0, 0, diagonal, 0, 0, 0, diagonal));
    return;
  }

  // All other shapes are boxes and hulls, whose faces Shapes.cpp has computed. Each face is divided into triangles, which form
  // tetrahedrons with the centre of the shape.
  const btConvexPolyhedron& hull = *static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
  const btVector3 apex = transform * hull.m_localCenter;
  const auto corner = [&](int index) { return transform * hull.m_vertices[index]; };
  for (int f = 0; f < hull.m_faces.size(); ++f) {
    const auto& corners = hull.m_faces[f].m_indices;
    for (int i = 2; i < corners.size(); ++i) addTetrahedron(apex, corner(corners[0]), corner(corners[i - 1]), corner(corners[i]));
  }
}

// Only returns the diagonal: the body's own axes count as its principal axes.
btVector3 MassDistribution::Inertia() const {
  if (volume <= 0) return {1, 1, 1};  // a body without colliders
  const btVector3 center = Center();
  const auto variance = [&](int i) { return std::max(0.f, secondMoment[i][i] / volume - center[i] * center[i]); };
  const btVector3 inertia(variance(1) + variance(2), variance(0) + variance(2), variance(0) + variance(1));
  constexpr float minInertia = 1e-6f;  // m²; above 0, since the solver needs the inverse
  return {std::max(inertia.x(), minInertia), std::max(inertia.y(), minInertia), std::max(inertia.z(), minInertia)};
}

}  // namespace engine::physics
