#include "engine/physics/Casts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include "engine/physics/CastPath.h"
#include "engine/physics/MeshCasts.h"
#include "engine/physics/ShapeMotion.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

// Returns true if a collider can stop the mover: it belongs to no dynamic body, is no trigger, and collides with the mover.
static bool CanStop(const Collider& mover, const Collider& collider) {
  return !collider.IsTrigger() && !Solver::IsDynamic(collider) && Solver::CanCollide(mover, collider);
}

bool CastFilter::Accepts(const Collider& collider) const {
  if (!HasLayer(uint32_t(mask), collider.object->layer)) return false;
  if (triggers == Triggers::Ignore && collider.IsTrigger()) return false;
  return !mover || CanStop(*mover, collider);
}

namespace {

// Calls `test` for each accepted collider whose bounding box is on the path. `test` returns how far the search still has to go, as
// a fraction of the path: usually up to the nearest hit so far. margin: half the size of the moving shape
template <class F>
void TestOnPath(const btVector3& from, const btVector3& to, const btVector3& margin, const CastFilter& filter, F test) {
  float end = 1;
  Targets& targets = Solver::Get().World().targets;

  // Static colliders are in a tree. Each belongs to a solid of its own.
  targets.Tree().VisitNearestFirst(from, to, margin, end, [&](int i) {
    StaticSolid& solid = targets.StaticAt(i);
    constexpr int onlyChild = 0;
    if (filter.Accepts(*solid.colliders[onlyChild])) end = test(CastTarget{solid, onlyChild, solid.TransformOf(onlyChild)});
    return end;
  });

  // Bodies are in groups, and can have several colliders.
  const CastPath path(from, to);
  const Float4 extent = ToFloat4(margin);
  const auto reaches = [&](const btVector3& low, const btVector3& high) {
    return path.EntryFraction(ToFloat4(low) - extent, ToFloat4(high) + extent, end) <= end;
  };
  for (const Targets::Group& group : targets.Groups()) {
    const bool isExcluded = filter.mover && group.isDynamic;  // see CastFilter::mover
    if (isExcluded || !(group.layers & uint32_t(filter.mask))) continue;
    for (const btBroadphaseProxy* proxy : group.bodies) {
      if (!reaches(proxy->m_aabbMin, proxy->m_aabbMax)) continue;
      Solid& solid = Solid::Of(proxy);
      for (int i = 0; i < int(solid.colliders.size()); ++i) {
        if (!filter.Accepts(*solid.colliders[i])) continue;
        const CastTarget target{solid, i, solid.TransformOf(i)};
        btVector3 low, high;
        target.Shape().getAabb(target.transform, low, high);
        if (reaches(low, high)) end = test(target);
      }
    }
  }
}

// The library calls the following two classes for each hit. Its members are named "local", but are in world coordinates.

struct NearestRay final : btCollisionWorld::RayResultCallback {
  btVector3 normal;
  NearestRay(float fraction) { m_closestHitFraction = fraction; }
  float addSingleResult(btCollisionWorld::LocalRayResult& hit, bool) override {
    m_collisionObject = hit.m_collisionObject;
    normal = hit.m_hitNormalLocal;
    m_closestHitFraction = hit.m_hitFraction;
    return m_closestHitFraction;
  }
};

struct NearestShape final : btCollisionWorld::ConvexResultCallback {
  const ShapeMotion shapeMotion;
  btVector3 normal;
  btVector3 point;
  bool hasHit = false;
  NearestShape(float fraction, const btVector3& path, float minCosine) : shapeMotion(path, minCosine) {
    m_closestHitFraction = fraction;
  }
  float addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
    if (hit.m_hitFraction >= m_closestHitFraction || !shapeMotion.IsStoppedBy(hit.m_hitNormalLocal, hit.m_hitFraction))
      return m_closestHitFraction;
    hasHit = true;
    normal = hit.m_hitNormalLocal;
    point = hit.m_hitPointLocal;
    m_closestHitFraction = hit.m_hitFraction;
    return m_closestHitFraction;
  }
};

}  // namespace

// Replaces `nearest` if the cast has hit the mesh.
static void TakeMeshHit(const MeshHit& hit, const CastTarget& target, CastHit& nearest) {
  if (hit.triangle < 0) return;
  nearest = {
      .fraction = hit.fraction,
      .point = hit.point,
      .normal = hit.normal,
      .triangle = hit.triangle,
      .collider = &target.GetCollider(),
  };
}

// ---- rays

// Casts a ray at a box by an exact calculation: the library's general cast is off by decimetres on a box of some hundred metres.
// `from` and `to` are in world coordinates.
static void CastRayAtBox(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest) {
  const btVector3 halfExtents = static_cast<const btBoxShape&>(target.Shape()).getHalfExtentsWithMargin();
  const btVector3 start = target.transform.invXform(from);
  const btVector3 direction = target.transform.invXform(to) - start;
  float entry = -1;  // fraction at which the ray enters the box; below 0: it begins inside
  float exit = nearest.fraction;
  btVector3 normal(0, 0, 0);
  for (int i = 0; i < 3; ++i) {  // the two sides that face along each axis
    const bool isParallel = direction[i] == 0;
    if (isParallel && std::abs(start[i]) > halfExtents[i]) return;
    if (isParallel) continue;
    const float side = direction[i] > 0 ? -halfExtents[i] : halfExtents[i];
    const float sideEntry = (side - start[i]) / direction[i];
    if (sideEntry > entry) {
      entry = sideEntry;
      normal.setZero();
      normal[i] = direction[i] > 0 ? -1 : 1;
    }
    exit = std::min(exit, (-side - start[i]) / direction[i]);
  }

  if (entry >= 0 && entry <= exit)
    nearest = {
        .fraction = entry,
        .point = from.lerp(to, entry),
        .normal = target.transform.getBasis() * normal,
        .collider = &target.GetCollider(),
    };
}

// Returns true if a ray clearly begins inside a hull or misses it. Most rays do, so this saves the slow search for the entry point.
static bool CannotHit(const btConvexPolyhedron& hull, const btVector3& from, const btVector3& to) {
  constexpr float tolerance = .001f;  // m
  float entry = 0, exit = 1;          // fractions of the ray between which it can be within the hull
  bool beginsInside = true;
  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btScalar* plane = hull.m_faces[i].m_plane;
    const btVector3 normal(plane[0], plane[1], plane[2]);
    const float fromDistance = normal.dot(from) + plane[3];  // from the side's plane; above 0: outside
    const float toDistance = normal.dot(to) + plane[3];
    beginsInside = beginsInside && fromDistance < -tolerance;

    const bool beginsOutside = fromDistance > tolerance, endsOutside = toDistance > tolerance;
    if (beginsOutside && endsOutside) return true;
    if (!beginsOutside && !endsOutside) continue;
    const float crossing = (fromDistance - tolerance) / (fromDistance - toDistance);
    if (beginsOutside) entry = std::max(entry, crossing);
    else exit = std::min(exit, crossing);
  }
  return beginsInside || entry > exit;
}

void CastRayAtCollider(const CastTarget& target, const btVector3& from, const btVector3& to, CastHit& nearest) {
  const btCollisionShape& shape = target.Shape();
  const btTransform& transform = target.transform;
  if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE) return CastRayAtBox(target, from, to, nearest);
  if (shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    MeshHit hit{.fraction = nearest.fraction};
    CastRayAtMesh(static_cast<const MeshShape&>(shape), transform, from, to, hit);
    return TakeMeshHit(hit, target, nearest);
  }
  if (shape.getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE) {
    const btConvexPolyhedron& hull = *static_cast<const btConvexHullShape&>(shape).getConvexPolyhedron();
    if (CannotHit(hull, transform.invXform(from), transform.invXform(to))) return;
  }

  NearestRay ray(nearest.fraction);
  btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), from), btTransform(btQuaternion::getIdentity(), to),
      &target.solid.object, &shape, transform, ray);
  if (ray.hasHit())
    nearest = {
        .fraction = ray.m_closestHitFraction,
        .point = from.lerp(to, ray.m_closestHitFraction),
        .normal = ray.normal,
        .collider = &target.GetCollider(),
    };
}

void ForEachOnPath(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(const CastTarget& target)>& callback) {
  TestOnPath(from, to, /*margin=*/{0, 0, 0}, filter, [&](const CastTarget& target) {
    callback(target);
    return 1.f;  // continues to the end of the path
  });
}

CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter) {
  CastHit nearest;
  TestOnPath(from, to, /*margin=*/{0, 0, 0}, filter, [&](const CastTarget& target) {
    CastRayAtCollider(target, from, to, nearest);
    return nearest.fraction;
  });
  return nearest;
}

// ---- shapes

void CastShapeAtCollider(const CastTarget& target, const btConvexShape& shape, const btTransform& from, const btVector3& motion,
    float minCosine, CastHit& nearest) {
  const btCollisionShape& targetShape = target.Shape();
  if (targetShape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    MeshHit hit{.fraction = nearest.fraction};
    CastShapeAtMesh(static_cast<const MeshShape&>(targetShape), target.transform, shape, from, motion, minCosine, hit);
    return TakeMeshHit(hit, target, nearest);
  }
  NearestShape cast(nearest.fraction, motion, minCosine);
  const btTransform to(from.getBasis(), from.getOrigin() + motion);
  btCollisionWorld::objectQuerySingle(
      &shape, from, to, &target.solid.object, &targetShape, target.transform, cast, /*allowedPenetration=*/0);
  if (cast.hasHit)
    nearest = {
        .fraction = cast.m_closestHitFraction,
        .point = cast.point,
        .normal = cast.normal,
        .collider = &target.GetCollider(),
    };
}

CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& motion, const CastFilter& filter) {
  CastHit nearest;
  btVector3 low, high;
  shape.getAabb(btTransform(from.getBasis()), low, high);
  const btVector3 half = (high - low) / 2;
  const btVector3 middle = from.getOrigin() + (high + low) / 2;
  TestOnPath(middle, middle + motion, half, filter, [&](const CastTarget& target) {
    CastShapeAtCollider(target, shape, from, motion, filter.minCosine, nearest);
    return nearest.fraction;
  });
  return nearest;
}

}  // namespace engine::physics
