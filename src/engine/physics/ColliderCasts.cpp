#include "engine/physics/ColliderCasts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include "engine/physics/MeshCasts.h"

namespace engine::physics {

// ---- rays

// Calculates the exact hit with a box. Bullet's general cast is off by decimetres on a box of some hundred metres.
static void CastRayAtBox(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest) {
  // In the box's own coordinates, with the centre of the box as the origin
  const btVector3 halfSize = static_cast<const btBoxShape&>(target.shape).getHalfExtentsWithMargin();
  const btVector3 start = target.transform.invXform(from);
  const btVector3 direction = target.transform.invXform(to) - start;
  btVector3 normal(0, 0, 0);

  // Fractions of the ray between which it is inside the box
  constexpr float beforeStart = -1;
  float entry = beforeStart;
  float exit = nearest.fraction;
  for (int axis = 0; axis < 3; ++axis) {
    if (direction[axis] == 0) {
      const bool isBeside = std::abs(start[axis]) > halfSize[axis];
      if (isBeside) return;
      continue;
    }
    const float nearSide = direction[axis] > 0 ? -halfSize[axis] : halfSize[axis];
    const float sideEntry = (nearSide - start[axis]) / direction[axis];
    if (sideEntry > entry) {
      entry = sideEntry;
      normal.setZero();
      normal[axis] = direction[axis] > 0 ? -1 : 1;
    }
    exit = std::min(exit, (-nearSide - start[axis]) / direction[axis]);
  }

  const bool startsInside = entry < 0;
  if (startsInside || entry > exit) return;
  nearest = {
      .fraction = entry,
      .point = from.lerp(to, entry),
      .normal = target.transform.getBasis() * normal,
      .collider = &target.collider,
  };
}

// Returns false if a ray clearly starts inside a hull or misses it. Most rays do, and Bullet's search is slow.
static bool MayEnterHull(const CastTarget& target, const btVector3& from, const btVector3& to) {
  const btConvexPolyhedron& hull = *static_cast<const btConvexHullShape&>(target.shape).getConvexPolyhedron();
  const btVector3 start = target.transform.invXform(from);
  const btVector3 end = target.transform.invXform(to);
  constexpr float tolerance = .001f;  // m
  bool startsInside = true;
  // Fractions of the ray between which it can be inside the hull
  float entry = 0;
  float exit = 1;
  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btScalar* plane = hull.m_faces[i].m_plane;
    const btVector3 normal(plane[0], plane[1], plane[2]);
    const float startHeight = normal.dot(start) + plane[3];  // m above the plane of this side; below 0: towards the inside
    const float endHeight = normal.dot(end) + plane[3];
    if (startHeight >= -tolerance) startsInside = false;

    const bool startsOutside = startHeight > tolerance;
    const bool endsOutside = endHeight > tolerance;
    if (startsOutside && endsOutside) return false;
    if (!startsOutside && !endsOutside) continue;
    const float crossing = (startHeight - tolerance) / (startHeight - endHeight);
    if (startsOutside) entry = std::max(entry, crossing);
    else exit = std::min(exit, crossing);
  }
  return !startsInside && entry <= exit;
}

// Casts a ray at a sphere or a hull by Bullet's general search.
static void CastRayAtConvex(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest) {
  struct HitReceiver final : btCollisionWorld::RayResultCallback {
    btVector3 normal;
    float addSingleResult(btCollisionWorld::LocalRayResult& hit, bool) override {
      normal = hit.m_hitNormalLocal;  // in world coordinates, in spite of its name
      m_closestHitFraction = hit.m_hitFraction;
      return m_closestHitFraction;
    }
  } receiver;
  receiver.m_closestHitFraction = nearest.fraction;  // Bullet only reports a nearer hit
  const btQuaternion noRotation = btQuaternion::getIdentity();
  btCollisionWorld::rayTestSingle(
      btTransform(noRotation, from), btTransform(noRotation, to), &target.bulletObject, &target.shape, target.transform, receiver);

  const float fraction = receiver.m_closestHitFraction;
  if (fraction >= nearest.fraction) return;
  nearest = {
      .fraction = fraction,
      .point = from.lerp(to, fraction),
      .normal = receiver.normal,
      .collider = &target.collider,
  };
}

void CastRayAtCollider(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest) {
  const int shapeType = target.shape.getShapeType();
  if (shapeType == BOX_SHAPE_PROXYTYPE) return CastRayAtBox(target, from, to, nearest);
  if (shapeType == TRIANGLE_MESH_SHAPE_PROXYTYPE) return CastRayAtMesh(target, from, to, nearest);
  if (shapeType == CONVEX_HULL_SHAPE_PROXYTYPE && !MayEnterHull(target, from, to)) return;
  CastRayAtConvex(target, from, to, nearest);
}

// ---- shapes

void CastShapeAtCollider(const CastTarget& target, const ShapeMotion& motion, CastHit& nearest) {
  if (target.shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) return CastShapeAtMesh(target, motion, nearest);

  struct HitReceiver final : btCollisionWorld::ConvexResultCallback {
    const CastTarget& target;
    const ShapeMotion& motion;
    CastHit& nearest;
    HitReceiver(const CastTarget& target, const ShapeMotion& motion, CastHit& nearest)
        : target(target), motion(motion), nearest(nearest) {
      m_closestHitFraction = nearest.fraction;  // Bullet only reports a nearer hit
    }
    float addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
      // The normal and the point are in world coordinates, in spite of their names.
      if (motion.IsStoppedBy(hit.m_hitNormalLocal, hit.m_hitFraction))
        nearest = {
            .fraction = hit.m_hitFraction,
            .point = hit.m_hitPointLocal,
            .normal = hit.m_hitNormalLocal,
            .collider = &target.collider,
        };
      return nearest.fraction;
    }
  } receiver(target, motion, nearest);
  btCollisionWorld::objectQuerySingle(&motion.shape, motion.start, motion.End(), &target.bulletObject, &target.shape,
      target.transform, receiver, /*allowedPenetration=*/0);
}

}  // namespace engine::physics
