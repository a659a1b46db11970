#pragma once
#include <array>
#include "engine/physics/Bullet.h"

namespace engine::physics {

// Contact points whose triangles face in a similar direction.
struct ContactGroup {
  struct Point {
    btVector3 position;
    btVector3 normal;  // of the triangle
    float height;      // m above the triangle; below 0: depth below it
  };
  static constexpr int maxPoints = 64;
  Point points[maxPoints];
  int count = 0;

  void Add(const Point& point);
  // Keeps the deepest point and the three that span the largest area with it. Bullet would keep any four, on which a body could
  // tip over.
  void Reduce();
};

// Collects the contact points of a convex shape with the triangles of a mesh. All positions are in the shape's own space.
class TriangleContacts {
 public:
  // Bullet keeps four points per manifold, the list for a pair of objects. So each direction gets a manifold of its own:
  // otherwise, a wall's points would replace those of the ground.
  static constexpr int groupCount = 4;
  std::array<ContactGroup, groupCount> groups;

  // shape: a sphere, box or hull; body: null for a static collider; stepTime: s
  TriangleContacts(const btCollisionShape& shape, const btTransform& toWorld, const btRigidBody* body, float stepTime);
  void AddTriangle(const btVector3& a, const btVector3& b, const btVector3& c);

 private:
  btVector3 VelocityAt(const btVector3& point) const;  // of the body, in m/s
  ContactGroup& GroupFor(const btVector3& normal);

  const btConvexPolyhedron* hull = nullptr;  // null for a sphere
  float radius = 0;                          // m; only for a sphere
  const btTransform toWorld;
  const btRigidBody* const body;
  const float stepTime;
};

}  // namespace engine::physics
