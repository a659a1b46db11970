#include "engine/physics/MeshCasts.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include "engine/physics/ShapeMotion.h"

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

// Finds the nearest triangle that stops a moving shape.
struct StoppingTriangle final : btTriangleConvexcastCallback {
  const ShapeMotion shapeMotion;
  // The triangle's own normal in world coordinates, or 0 to keep the normal that the library computes. processTriangle sets it for
  // reportHit, which the library calls during processTriangle.
  btVector3 faceNormal{0, 0, 0};
  MeshHit& hit;
  StoppingTriangle(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
      const btVector3& path, float minCosine, MeshHit& hit)
      : btTriangleConvexcastCallback(
            &shape, from, btTransform(from.getBasis(), from.getOrigin() + path), transform, mesh.getMargin()),
        shapeMotion(path, minCosine),
        hit(hit) {
    m_hitFraction = hit.fraction;
    m_allowedPenetration = 0;
  }
  // The library's search for the moment of impact is slow, so triangles that can't stop the shape are skipped first.
  void processTriangle(btVector3* corners, int part, int triangle) override {
    constexpr float maxDepth = .8f;  // m; how deep the shape may already be in the surface
    const float contactDistance = m_triangleCollisionMargin + castMargin;

    // areaNormal isn't normalized, which saves a square root for most triangles: its length is twice the triangle's area. Distances
    // along it are too large by that factor, and are called "scaled".
    const btVector3 areaNormal = m_triangleToWorld.getBasis() * (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const float scaledApproach = areaNormal.dot(shapeMotion.path);  // below 0: towards the front of the triangle
    if (scaledApproach >= 0) return;
    const float scale = areaNormal.length();
    const bool isGrazing = scaledApproach > -shapeMotion.minApproach * scale;
    if (isGrazing) return;

    const btVector3 foremost = FurthestPoint(*m_convexShape, m_convexShapeFrom, -areaNormal);  // point of the shape
    const float scaledDistance = areaNormal.dot(foremost - m_triangleToWorld * corners[0]);    // from the triangle's plane
    const bool reachesPlane = scaledDistance + scaledApproach <= contactDistance * scale;
    if (!reachesPlane) return;

    // At a seam between two triangles, the library's normal may point anywhere, even straight against the movement. That would stop
    // a shape that slides along a wall. So the triangle's own normal is used if the shape may graze surfaces and is in front of it.
    const bool mayGraze = shapeMotion.minApproach > 0;  // the caller's minCosine is above 0
    const bool isInFront = scaledDistance > -maxDepth * scale;
    faceNormal = mayGraze && isInFront ? areaNormal.normalized() : btVector3(0, 0, 0);
    btTriangleConvexcastCallback::processTriangle(corners, part, triangle);
  }
  float reportHit(const btVector3& normal, const btVector3& point, float fraction, int, int triangle) override {
    if (fraction < hit.fraction && shapeMotion.IsStoppedBy(normal, fraction))
      hit = {.fraction = fraction, .normal = faceNormal.isZero() ? normal : faceNormal, .point = point, .triangle = triangle};
    return hit.fraction;  // the fraction at which the search ends
  }
};

}  // namespace

// Passes the triangles on a path to `test`, which updates `hit`; the search ends at the fraction of that hit. margin: how far from
// the path triangles are still tested, on each axis. All vectors are in the mesh's own space.
static void TestTriangles(const MeshShape& mesh, const btVector3& from, const btVector3& to, const btVector3& margin,
    btTriangleCallback& test, const MeshHit& hit) {
  mesh.Tree().VisitNearestFirst(from, to, margin, hit.fraction, [&](int triangle) {
    auto corners = mesh.Corners(triangle);
    test.processTriangle(corners.data(), 0, triangle);
    return hit.fraction;
  });
}

void CastRayAtMesh(const MeshShape& mesh, const btTransform& transform, const btVector3& from, const btVector3& to, MeshHit& hit) {
  const btTransform toMesh = transform.inverse();
  const btVector3 localFrom = toMesh * from;
  const btVector3 localTo = toMesh * to;
  MeshHit localHit = hit;  // its normal is in the mesh's own space
  NearestTriangle nearest(localFrom, localTo, localHit);
  TestTriangles(mesh, localFrom, localTo, /*margin=*/{0, 0, 0}, nearest, localHit);
  if (localHit.triangle < 0) return;
  hit = {
      .fraction = localHit.fraction,
      .normal = transform.getBasis() * localHit.normal,
      .point = from.lerp(to, localHit.fraction),
      .triangle = localHit.triangle,
  };
}

void CastShapeAtMesh(const MeshShape& mesh, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
    const btVector3& motion, float minCosine, MeshHit& hit) {
  StoppingTriangle nearest(mesh, transform, shape, from, motion, minCosine, hit);
  const btTransform toMesh = transform.inverse();
  btVector3 low, high;
  shape.getAabb(btTransform(toMesh.getBasis() * from.getBasis()), low, high);
  const btVector3 center = toMesh * from.getOrigin() + (low + high) / 2;
  const btVector3 tolerance = btVector3(1, 1, 1) * (mesh.getMargin() + castMargin);
  TestTriangles(mesh, center, center + toMesh.getBasis() * motion, (high - low) / 2 + tolerance, nearest, hit);
}

}  // namespace engine::physics
