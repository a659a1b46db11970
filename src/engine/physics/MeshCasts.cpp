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
  const btVector3& motion;
  const float minCosine;
  btVector3 faceNormal{0, 0, 0};  // normal of a triangle that the shape is in front of, in world coordinates
  MeshHit& hit;
  StoppingTriangle(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
      const btVector3& motion, float minCosine, MeshHit& hit)
      : btTriangleConvexcastCallback(
            &shape, from, btTransform(from.getBasis(), from.getOrigin() + motion), transform, mesh.getMargin()),
        motion(motion),
        minCosine(minCosine * motion.length()),
        hit(hit) {
    m_hitFraction = hit.fraction;
    m_allowedPenetration = 0;
  }
  void processTriangle(btVector3* corners, int part, int triangle) override {
    const btVector3 normal = m_triangleToWorld.getBasis() * (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const float approach = normal.dot(motion);
    if (approach >= 0 || approach > -minCosine * normal.length())
      return;  // the shape comes from behind, or moves away or along the triangle
    const btVector3 lowest = m_convexShapeFrom * m_convexShape->localGetSupportingVertex(-normal * m_convexShapeFrom.getBasis());
    const float height = normal.dot(lowest - m_triangleToWorld * corners[0]), contactDistance = m_triangleCollisionMargin + .01f;
    constexpr float maxDepth = .8f;  // m; how deep the shape may already be in the surface
    faceNormal = minCosine > 0 && height > -maxDepth * normal.length() ? normal.normalized() : btVector3(0, 0, 0);
    if (height + approach <= contactDistance * normal.length())
      btTriangleConvexcastCallback::processTriangle(corners, part, triangle);
  }
  float reportHit(const btVector3& normal, const btVector3& point, float fraction, int, int triangle) override {
    const bool startsInside = fraction <= 0, isGrazing = normal.dot(motion) > -minCosine;
    if (!startsInside && !isGrazing && fraction < hit.fraction)
      hit = {fraction, faceNormal.isZero() ? normal : faceNormal, point, triangle};
    return hit.fraction;
  }
};

}  // namespace

void CastRayAtMesh(const MeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit) {
  NearestTriangle nearest(from, to, hit);
  mesh.Tree().VisitNearestFirst(from, to, {0, 0, 0}, hit.fraction, [&](int triangle) {
    auto corners = mesh.Corners(triangle);
    nearest.processTriangle(corners.data(), 0, triangle);
  });
}

void CastShapeAtMesh(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
    const btVector3& motion, float minCosine, MeshHit& hit) {
  StoppingTriangle nearest(mesh, transform, shape, from, motion, minCosine, hit);
  const btTransform toMesh = transform.inverse();
  btVector3 low, high;
  shape.getAabb(btTransform(toMesh.getBasis() * from.getBasis()), low, high);
  const btVector3 center = toMesh * from.getOrigin() + (low + high) / 2, margin = btVector3(1, 1, 1) * (mesh.getMargin() + .01f);
  mesh.Tree().VisitNearestFirst(
      center, center + toMesh.getBasis() * motion, (high - low) / 2 + margin, hit.fraction, [&](int triangle) {
        auto corners = mesh.Corners(triangle);
        nearest.processTriangle(corners.data(), 0, triangle);
      });
}

}  // namespace engine::physics
