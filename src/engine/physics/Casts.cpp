#include "engine/physics/Casts.h"
#include "engine/physics/CastPath.h"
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

// ---- finding colliders

// The following functions call `test` for the accepted colliders whose bounding boxes are on the path. `end` is the fraction of the
// path at which the search ends. `test` returns its new value: usually the fraction of the nearest hit so far.

template <class Test> static void TestStaticColliders(const CastPath& path, const CastFilter& filter, float& end, Test test) {
  Targets& targets = Solver::Get().World().targets;
  targets.Tree().VisitNearestFirst(path.from, path.to, path.halfSize, end, [&](int i) {
    const StaticSolid& solid = targets.StaticAt(i);
    if (filter.Accepts(*solid.colliders[0])) end = test(CastTarget(solid, /*child=*/0));
    return end;
  });
}

template <class Test> static void TestBodies(const CastPath& path, const CastFilter& filter, float& end, Test test) {
  for (const Targets::Group& group : Solver::Get().World().targets.Groups()) {
    const bool isExcluded = filter.mover && group.isDynamic;  // see CastFilter::mover
    if (isExcluded || !(group.layers & uint32_t(filter.mask))) continue;
    for (const btBroadphaseProxy* proxy : group.bodies) {
      if (!path.Reaches(proxy->m_aabbMin, proxy->m_aabbMax, end)) continue;
      const Solid& solid = Solid::Of(proxy);
      for (int i = 0; i < int(solid.colliders.size()); ++i) {
        if (!filter.Accepts(*solid.colliders[i])) continue;
        const CastTarget target(solid, i);
        btVector3 low, high;
        target.shape.getAabb(target.transform, low, high);
        if (path.Reaches(low, high, end)) end = test(target);
      }
    }
  }
}

template <class Test> static void TestColliders(const CastPath& path, const CastFilter& filter, Test test) {
  float end = 1;
  TestStaticColliders(path, filter, end, test);
  TestBodies(path, filter, end, test);
}

// ---- casts

static CastPath RayPath(const btVector3& from, const btVector3& to) { return {from, to, /*halfSize=*/{0, 0, 0}}; }

CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter) {
  CastHit nearest;
  TestColliders(RayPath(from, to), filter, [&](const CastTarget& target) {
    CastRayAtCollider(target, from, to, nearest);
    return nearest.fraction;
  });
  return nearest;
}

CastHit CastShape(const ShapeMotion& motion, const CastFilter& filter) {
  btVector3 low, high;  // of the shape's bounding box, relative to its origin
  motion.shape.getAabb(btTransform(motion.start.getBasis()), low, high);
  const btVector3 center = motion.start.getOrigin() + (high + low) / 2;

  CastHit nearest;
  TestColliders(CastPath(center, center + motion.path, (high - low) / 2), filter, [&](const CastTarget& target) {
    CastShapeAtCollider(target, motion, nearest);
    return nearest.fraction;
  });
  return nearest;
}

void ForEachOnPath(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(const CastTarget& target)>& callback) {
  TestColliders(RayPath(from, to), filter, [&](const CastTarget& target) {
    callback(target);
    return 1.f;  // continues to the end of the path
  });
}

}  // namespace engine::physics
