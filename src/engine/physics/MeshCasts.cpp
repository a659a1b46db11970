#include "engine/physics/MeshCasts.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace engine::physics {

static constexpr float castMargin = .01f;  // m; triangles that are a little further away are also tested, since casts aren't exact

namespace {

struct NearestTriangle final : btTriangleRaycastCallback {
  MeshHit& hit;
  NearestTriangle(const btVector3& from, const btVector3& to, MeshHit& hit)
      : btTriangleRaycastCallback(from, to, kF_FilterBackfaces), hit(hit) {
    m_hitFraction = hit.fraction;
  }
  float reportHit(const btVector3& normal, float fraction, int, int triangle) override {
    hit = {.fraction = fraction, .normal = normal, .point = {}, .triangle = triangle};
    return fraction;
  }
};

// The search for the moment of impact is slow, so it is skipped for triangles that can't stop the shape. At a seam between two
// triangles its normal may point anywhere, even straight against the movement, which would stop a shape that slides along a wall.
// So while the shape is in front of the triangle, the triangle's own normal is used.
struct StoppingTriangle final : btTriangleConvexcastCallback {
  const ShapeMotion motion;
  btVector3 faceNormal{0, 0, 0};  // normal of a triangle that the shape is in front of, in world coordinates
  MeshHit& hit;
  StoppingTriangle(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
      const btVector3& motion, float minCosine, MeshHit& hit)
      : btTriangleConvexcastCallback(
            &shape, from, btTransform(from.getBasis(), from.getOrigin() + motion), transform, mesh.getMargin()),
        motion(motion, minCosine),
        hit(hit) {
    m_hitFraction = hit.fraction;
    m_allowedPenetration = 0;
  }
  void processTriangle(btVector3* corners, int part, int triangle) override {
    // Twice as long as the triangle's area. To avoid a square root for each triangle that is skipped at once, the distances below
    // are multiplied by this length instead of dividing the normal by it.
    const btVector3 areaNormal = m_triangleToWorld.getBasis() * (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const float approach = areaNormal.dot(motion.motion);  // below 0: towards the front of the triangle
    if (approach >= 0) return;
    const float scale = areaNormal.length();
    const bool isGrazing = approach > -motion.minApproach * scale;
    if (isGrazing) return;

    const btVector3 lowest = FurthestPoint(*m_convexShape, m_convexShapeFrom, -areaNormal);
    const float height = areaNormal.dot(lowest - m_triangleToWorld * corners[0]);
    constexpr float maxDepth = .8f;  // m; how deep the shape may already be in the surface
    const bool isInFront = motion.minApproach > 0 && height > -maxDepth * scale;
    faceNormal = isInFront ? areaNormal.normalized() : btVector3(0, 0, 0);

    const float contactDistance = m_triangleCollisionMargin + castMargin;
    const bool reachesPlane = height + approach <= contactDistance * scale;
    if (reachesPlane) btTriangleConvexcastCallback::processTriangle(corners, part, triangle);
  }
  float reportHit(const btVector3& normal, const btVector3& point, float fraction, int, int triangle) override {
    if (fraction < hit.fraction && motion.IsStoppedBy(normal, fraction))
      hit = {.fraction = fraction, .normal = faceNormal.isZero() ? normal : faceNormal, .point = point, .triangle = triangle};
    return hit.fraction;
  }
};

}  // namespace

// Passes the triangles on a path to `test`, which updates `hit`. margin: half the size of the moving shape.
static void TestTriangles(const MeshShape& mesh, const btVector3& from, const btVector3& to, const btVector3& margin,
    btTriangleCallback& test, const MeshHit& hit) {
  mesh.Tree().VisitNearestFirst(from, to, margin, hit.fraction, [&](int triangle) {
    auto corners = mesh.Corners(triangle);
    test.processTriangle(corners.data(), 0, triangle);
    return hit.fraction;
  });
}

void CastRayAtMesh(const MeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit) {
  NearestTriangle nearest(from, to, hit);
  TestTriangles(mesh, from, to, /*margin=*/{0, 0, 0}, nearest, hit);
}

void CastShapeAtMesh(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
    const btVector3& motion, float minCosine, MeshHit& hit) {
  StoppingTriangle nearest(mesh, transform, shape, from, motion, minCosine, hit);
  const btTransform toMesh = transform.inverse();
  btVector3 low, high;
  shape.getAabb(btTransform(toMesh.getBasis() * from.getBasis()), low, high);
  const btVector3 center = toMesh * from.getOrigin() + (low + high) / 2;
  const btVector3 margin = btVector3(1, 1, 1) * (mesh.getMargin() + castMargin);
  TestTriangles(mesh, center, center + toMesh.getBasis() * motion, (high - low) / 2 + margin, nearest, hit);
}

}  // namespace engine::physics
