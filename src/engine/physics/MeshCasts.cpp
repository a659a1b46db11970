#include "engine/physics/MeshCasts.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include "engine/physics/MeshShape.h"
#include "engine/physics/Shapes.h"

namespace engine::physics {

static const MeshShape& MeshOf(const CastTarget& target) { return static_cast<const MeshShape&>(target.shape); }

// ---- rays

void CastRayAtMesh(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest) {
  // In the mesh's own space
  struct NearestTriangle final : btTriangleRaycastCallback {
    int triangle = -1;
    btVector3 normal;
    using btTriangleRaycastCallback::btTriangleRaycastCallback;
    float reportHit(const btVector3& hitNormal, float fraction, int, int hitTriangle) override {
      triangle = hitTriangle;
      normal = hitNormal;
      return fraction;  // Bullet stores it in m_hitFraction, and only reports nearer hits from then on
    }
  };
  const btTransform toMesh = target.transform.inverse();
  const btVector3 localFrom = toMesh * from;
  const btVector3 localTo = toMesh * to;
  NearestTriangle hit(localFrom, localTo, NearestTriangle::kF_FilterBackfaces);
  hit.m_hitFraction = nearest.fraction;
  MeshOf(target).TestTriangles(localFrom, localTo, /*halfSize=*/{0, 0, 0}, hit, /*end=*/hit.m_hitFraction);

  if (hit.triangle < 0) return;
  nearest = {
      .fraction = hit.m_hitFraction,
      .point = from.lerp(to, hit.m_hitFraction),
      .normal = target.transform.getBasis() * hit.normal,
      .triangle = hit.triangle,
      .collider = &target.collider,
  };
}

// ---- shapes

static constexpr float castTolerance = .01f;  // m; Bullet's casts aren't exact, so triangles slightly beyond are tested too

namespace {

// Finds the nearest triangle that stops a moving shape.
struct StoppingTriangle final : btTriangleConvexcastCallback {
  const CastTarget& target;
  const ShapeMotion& motion;
  CastHit& nearest;
  std::optional<btVector3> faceNormal;  // of the current triangle, if it replaces the normal that Bullet computes

  StoppingTriangle(const CastTarget& target, const ShapeMotion& motion, CastHit& nearest)
      : btTriangleConvexcastCallback(&motion.shape, motion.start, motion.End(), target.transform, /*triangleCollisionMargin=*/0),
        target(target),
        motion(motion),
        nearest(nearest) {
    m_hitFraction = nearest.fraction;
    m_allowedPenetration = 0;
  }

  // Skips triangles that can't stop the shape, since Bullet's search for the moment of impact is slow.
  void processTriangle(btVector3* corners, int part, int triangle) override {
    // The normal isn't normalized, which saves a square root for most triangles: its length is twice the triangle's area. So
    // lengths along it are too large by this factor, and are called "scaled".
    const btVector3 areaNormal = target.transform.getBasis() * (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const float scaledApproach = -areaNormal.dot(motion.path);  // above 0: towards the front of the triangle
    if (scaledApproach <= 0) return;
    const float scale = areaNormal.length();
    const bool isGrazing = scaledApproach < motion.minApproach * scale;
    if (isGrazing) return;

    const btVector3 foremost = FurthestPoint(motion.shape, motion.start, -areaNormal);
    const float scaledHeight = areaNormal.dot(foremost - target.transform * corners[0]);  // of `foremost` above the triangle
    const bool reachesPlane = scaledHeight - scaledApproach <= castTolerance * scale;
    if (!reachesPlane) return;

    // At a seam between two triangles, Bullet's normal may point anywhere, even straight against the movement. That would stop
    // a shape that slides along a wall. So the triangle's own normal is used if the shape may graze surfaces and is in front of it.
    constexpr float maxDepth = .8f;  // m; how deep the shape may already be in the surface
    const bool mayGraze = motion.minApproach > 0;
    const bool isInFront = scaledHeight > -maxDepth * scale;
    faceNormal.reset();
    if (mayGraze && isInFront) faceNormal = areaNormal.normalized();
    btTriangleConvexcastCallback::processTriangle(corners, part, triangle);
  }

  // Called by Bullet's processTriangle
  float reportHit(const btVector3& normal, const btVector3& point, float fraction, int, int triangle) override {
    if (fraction < nearest.fraction && motion.IsStoppedBy(normal, fraction))
      nearest = {
          .fraction = fraction,
          .point = point,
          .normal = faceNormal.value_or(normal),
          .triangle = triangle,
          .collider = &target.collider,
      };
    return nearest.fraction;
  }
};

}  // namespace

void CastShapeAtMesh(const CastTarget& target, const ShapeMotion& motion, CastHit& nearest) {
  // The path of the shape's bounding box, in the mesh's own space
  const btTransform toMesh = target.transform.inverse();
  btVector3 low, high;
  motion.shape.getAabb(btTransform(toMesh.getBasis() * motion.start.getBasis()), low, high);
  const btVector3 from = toMesh * motion.start.getOrigin() + (low + high) / 2;
  const btVector3 to = from + toMesh.getBasis() * motion.path;
  const btVector3 halfSize = (high - low) / 2 + btVector3(castTolerance, castTolerance, castTolerance);

  StoppingTriangle test(target, motion, nearest);
  MeshOf(target).TestTriangles(from, to, halfSize, test, /*end=*/nearest.fraction);
}

}  // namespace engine::physics
