#include "engine/physics/Casts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include "engine/physics/MeshCasts.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

bool CastFilter::Accepts(const Collider& collider) const {
  if (!(uint32_t(mask) >> (collider.object->layer & 31) & 1) || (triggers == Triggers::Ignore && collider.IsTrigger()))
    return false;
  return !mover || (!collider.IsTrigger() && !Solver::IsDynamic(collider) && Solver::CanCollide(*mover, collider));
}

namespace {

// Calls `callback` for each accepted collider whose bounding box is on the path, up to the nearest hit so far. margin: half the
// size of the moving shape.
template <class F>
void ForEachOnPath(const btVector3& from, const btVector3& to, const btVector3& margin, const CastHit& nearest,
    const CastFilter& filter, F callback) {
  Targets& targets = Solver::Get().World().targets;
  targets.Tree().VisitNearestFirst(from, to, margin, nearest.fraction, [&](int i) {
    StaticSolid& solid = targets.StaticAt(i);
    if (filter.Accepts(*solid.colliders[0])) callback(solid, 0, solid.TransformOf(0));
  });
  const CastPath path(from, to);
  const Float4 extent = ToFloat4(margin);
  const auto reaches = [&](const btVector3& low, const btVector3& high) {
    return path.EntryFraction(ToFloat4(low) - extent, ToFloat4(high) + extent, nearest.fraction) <= nearest.fraction;
  };
  for (const Targets::Group& group : targets.Groups()) {
    if (!(group.layers & uint32_t(filter.mask)) || (filter.mover && group.isDynamic)) continue;
    for (const btBroadphaseProxy* body : group.bodies) {
      if (!reaches(body->m_aabbMin, body->m_aabbMax)) continue;
      Solid& solid = Solid::Of(body);
      for (int i = 0; i < int(solid.colliders.size()); ++i) {
        if (!filter.Accepts(*solid.colliders[i])) continue;
        const btTransform transform = solid.TransformOf(i);
        btVector3 low, high;
        solid.ShapeOf(i).getAabb(transform, low, high);
        if (reaches(low, high)) callback(solid, i, transform);
      }
    }
  }
}

struct NearestRay final : btCollisionWorld::RayResultCallback {
  btVector3 normal;
  NearestRay(float fraction) { m_closestHitFraction = fraction; }
  float addSingleResult(btCollisionWorld::LocalRayResult& hit, bool) override {
    m_collisionObject = hit.m_collisionObject;
    normal = hit.m_hitNormalLocal;  // in world coordinates, despite its name
    m_closestHitFraction = hit.m_hitFraction;
    return m_closestHitFraction;
  }
};

struct NearestShape final : btCollisionWorld::ConvexResultCallback {
  const btVector3& motion;
  const float minCosine;
  btVector3 normal;
  btVector3 point;
  bool hasHit = false;
  NearestShape(float fraction, const btVector3& motion, float minCosine) : motion(motion), minCosine(minCosine * motion.length()) {
    m_closestHitFraction = fraction;
  }
  float addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
    const bool startsInside = hit.m_hitFraction <= 0, isGrazing = hit.m_hitNormalLocal.dot(motion) > -minCosine;
    if (startsInside || isGrazing || hit.m_hitFraction >= m_closestHitFraction) return m_closestHitFraction;
    hasHit = true;  // the hit is in world coordinates, despite its names
    normal = hit.m_hitNormalLocal;
    point = hit.m_hitPointLocal;
    m_closestHitFraction = hit.m_hitFraction;
    return m_closestHitFraction;
  }
};

}  // namespace

// Exact: the library's general cast is off by decimetres on a box of some hundred metres.
static void CastRayAtBox(const btVector3& halfExtents, const btTransform& transform, const btVector3& from, const btVector3& to,
    CastHit& nearest, Collider* collider) {
  const btVector3 start = transform.invXform(from), direction = transform.invXform(to) - start;
  float entry = -1, exit = nearest.fraction;
  btVector3 normal(0, 0, 0);
  for (int i = 0; i < 3; ++i) {
    if (direction[i] == 0) {
      if (std::abs(start[i]) > halfExtents[i]) return;
      continue;
    }
    const float side = direction[i] > 0 ? -halfExtents[i] : halfExtents[i], sideEntry = (side - start[i]) / direction[i];
    if (sideEntry > entry) {
      entry = sideEntry;
      normal.setZero();
      normal[i] = direction[i] > 0 ? -1 : 1;
    }
    exit = std::min(exit, (-side - start[i]) / direction[i]);
  }
  if (entry >= 0 && entry <= exit)
    nearest = {entry, from.lerp(to, entry), transform.getBasis() * normal, /*triangle=*/-1, collider};
}

// True if a ray clearly begins inside a hull or misses it. That is true for most rays, and finding the entry point is slow.
static bool CannotHit(const btConvexPolyhedron& hull, const btVector3& from, const btVector3& to) {
  constexpr float tolerance = .001f;  // m
  float entry = 0, exit = 1;
  bool beginsInside = true;
  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btScalar* plane = hull.m_faces[i].m_plane;
    const btVector3 normal(plane[0], plane[1], plane[2]);
    const float fromHeight = normal.dot(from) + plane[3], toHeight = normal.dot(to) + plane[3];
    beginsInside = beginsInside && fromHeight < -tolerance;
    if (fromHeight > tolerance && toHeight > tolerance) return true;
    if (fromHeight > tolerance) entry = std::max(entry, (fromHeight - tolerance) / (fromHeight - toHeight));
    else if (toHeight > tolerance) exit = std::min(exit, (fromHeight - tolerance) / (fromHeight - toHeight));
  }
  return beginsInside || entry > exit;
}

void CastRayAtCollider(
    Solid& solid, int child, const btTransform& transform, const btVector3& from, const btVector3& to, CastHit& nearest) {
  const btCollisionShape& shape = solid.ShapeOf(child);
  if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
    return CastRayAtBox(
        static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin(), transform, from, to, nearest, solid.colliders[child]);
  if (shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    const btTransform toMesh = transform.inverse();
    MeshHit hit{nearest.fraction};
    CastRayAtMesh(static_cast<const MeshShape&>(shape), toMesh * from, toMesh * to, hit);
    if (hit.triangle >= 0)
      nearest = {
          hit.fraction, from.lerp(to, hit.fraction), transform.getBasis() * hit.normal, hit.triangle, solid.colliders[child]};
    return;
  }
  if (shape.getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE &&
      CannotHit(
          *static_cast<const btConvexHullShape&>(shape).getConvexPolyhedron(), transform.invXform(from), transform.invXform(to)))
    return;
  NearestRay ray(nearest.fraction);
  btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), from), btTransform(btQuaternion::getIdentity(), to),
      &solid.object, &shape, transform, ray);
  if (ray.hasHit())
    nearest = {
        ray.m_closestHitFraction, from.lerp(to, ray.m_closestHitFraction), ray.normal, /*triangle=*/-1, solid.colliders[child]};
}

void ForEachOnPath(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(Solid& solid, int child, const btTransform& transform)>& callback) {
  const CastHit none;
  ForEachOnPath(from, to, /*margin=*/{0, 0, 0}, none, filter, std::cref(callback));
}

CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter) {
  CastHit nearest;
  ForEachOnPath(from, to, /*margin=*/{0, 0, 0}, nearest, filter, [&](Solid& solid, int child, const btTransform& transform) {
    CastRayAtCollider(solid, child, transform, from, to, nearest);
  });
  return nearest;
}

void CastShapeAtCollider(Solid& solid, int child, const btTransform& transform, const btConvexShape& shape, const btTransform& from,
    const btVector3& motion, float minCosine, CastHit& nearest) {
  const btCollisionShape& target = solid.ShapeOf(child);
  if (target.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    MeshHit hit{nearest.fraction};
    CastShapeAtMesh(static_cast<const MeshShape&>(target), transform, shape, from, motion, minCosine, hit);
    if (hit.triangle >= 0) nearest = {hit.fraction, hit.point, hit.normal, hit.triangle, solid.colliders[child]};
    return;
  }
  NearestShape cast(nearest.fraction, motion, minCosine);
  const btTransform to(from.getBasis(), from.getOrigin() + motion);
  btCollisionWorld::objectQuerySingle(&shape, from, to, &solid.object, &target, transform, cast, /*allowedPenetration=*/0);
  if (cast.hasHit) nearest = {cast.m_closestHitFraction, cast.point, cast.normal, /*triangle=*/-1, solid.colliders[child]};
}

CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& motion, const CastFilter& filter) {
  CastHit nearest;
  btVector3 low, high;
  shape.getAabb(btTransform(from.getBasis()), low, high);
  const btVector3 half = (high - low) / 2, middle = from.getOrigin() + (high + low) / 2;
  ForEachOnPath(middle, middle + motion, half, nearest, filter, [&](Solid& solid, int child, const btTransform& transform) {
    CastShapeAtCollider(solid, child, transform, shape, from, motion, filter.minCosine, nearest);
  });
  return nearest;
}

}  // namespace engine::physics
