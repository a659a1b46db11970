#include "engine/physics/MeshCasts.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace engine::physics {

namespace {

struct NearestTriangle final : btTriangleRaycastCallback {
  MeshHit& hit;
  NearestTriangle(const btVector3& from, const btVector3& to, MeshHit& hit)
      : btTriangleRaycastCallback(from, to, kF_FilterBackfaces), hit(hit) {
    m_hitFraction = hit.fraction;
  }
  float reportHit(const btVector3& normal, float fraction, int, int triangle) override {
    hit = {fraction, normal, {}, triangle};
    return fraction;
  }
};

// The search for the moment of impact is slow, so it is skipped for triangles that can't stop the shape. At a seam between two
// triangles its normal may point anywhere, even straight against the movement, which would stop a shape that slides along a wall.
// So while the shape is in front of the triangle, the triangle's own normal is used.
struct StoppingTriangle final : btTriangleConvexcastCallback {
  const btVector3& way;
  const float minCosine;
  btVector3 face{0, 0, 0};  // normal of a triangle that the shape is in front of, in world coordinates
  MeshHit& hit;
  StoppingTriangle(const MeshShape& mesh, const btTransform& at, const btConvexShape& shape, const btTransform& from,
      const btVector3& way, float minCosine, MeshHit& hit)
      : btTriangleConvexcastCallback(&shape, from, btTransform(from.getBasis(), from.getOrigin() + way), at, mesh.getMargin()),
        way(way),
        minCosine(minCosine * way.length()),
        hit(hit) {
    m_hitFraction = hit.fraction;
    m_allowedPenetration = 0;
  }
  void processTriangle(btVector3* corners, int part, int triangle) override {
    const btVector3 up = m_triangleToWorld.getBasis() * (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const float rising = up.dot(way);
    if (rising >= 0 || rising > -minCosine * up.length())
      return;  // the shape comes from behind, or moves away or along the triangle
    const btVector3 lowest = m_convexShapeFrom * m_convexShape->localGetSupportingVertex(-up * m_convexShapeFrom.getBasis());
    const float height = up.dot(lowest - m_triangleToWorld * corners[0]), near = m_triangleCollisionMargin + .01f;
    constexpr float maxDepth = .8f;  // m; how deep the shape may already be in the surface
    face = minCosine > 0 && height > -maxDepth * up.length() ? up.normalized() : btVector3(0, 0, 0);
    if (height + rising <= near * up.length()) btTriangleConvexcastCallback::processTriangle(corners, part, triangle);
  }
  float reportHit(const btVector3& normal, const btVector3& point, float fraction, int, int triangle) override {
    const bool startsInside = fraction <= 0, aslant = normal.dot(way) > -minCosine;
    if (!startsInside && !aslant && fraction < hit.fraction) hit = {fraction, face.isZero() ? normal : face, point, triangle};
    return hit.fraction;
  }
};

}  // namespace

void CastRayAtMesh(const MeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit) {
  NearestTriangle nearest(from, to, hit);
  mesh.Tree().NearestFirst(from, to, {0, 0, 0}, hit.fraction, [&](int triangle) {
    auto corners = mesh.Corners(triangle);
    nearest.processTriangle(corners.data(), 0, triangle);
  });
}

void CastShapeAtMesh(const MeshShape& mesh, const btTransform& at, const btConvexShape& shape, const btTransform& from,
    const btVector3& way, float minCosine, MeshHit& hit) {
  StoppingTriangle nearest(mesh, at, shape, from, way, minCosine, hit);
  const btTransform toMesh = at.inverse();
  btVector3 low, high;
  shape.getAabb(btTransform(toMesh.getBasis() * from.getBasis()), low, high);
  const btVector3 middle = toMesh * from.getOrigin() + (low + high) / 2, reach = btVector3(1, 1, 1) * (mesh.getMargin() + .01f);
  mesh.Tree().NearestFirst(middle, middle + toMesh.getBasis() * way, (high - low) / 2 + reach, hit.fraction, [&](int triangle) {
    auto corners = mesh.Corners(triangle);
    nearest.processTriangle(corners.data(), 0, triangle);
  });
}

}  // namespace engine::physics
