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

// Calls `call` for each accepted collider whose bounding box is on the way, up to the nearest hit so far. margin:
// half the size of the moving shape.
template <class F>
void EachOnWay(
    const btVector3& from, const btVector3& to, const btVector3& margin, const CastHit& nearest, const CastFilter& filter, F call) {
  Targets& targets = Solver::Get().World().targets;
  targets.Tree().NearestFirst(from, to, margin, nearest.fraction, [&](int i) {
    StaticSolid& solid = targets.Still(i);
    if (filter.Accepts(*solid.colliders[0])) call(solid, 0, solid.PlaceOf(0));
  });
  const Way way(from, to);
  const Float4 around = ToFloat4(margin);
  const auto reaches = [&](const btVector3& low, const btVector3& high) {
    return way.Enters(ToFloat4(low) - around, ToFloat4(high) + around, nearest.fraction) <= nearest.fraction;
  };
  for (const Targets::Group& group : targets.Groups()) {
    if (!(group.layers & uint32_t(filter.mask)) || (filter.mover && group.isDynamic)) continue;
    for (const btBroadphaseProxy* body : group.bodies) {
      if (!reaches(body->m_aabbMin, body->m_aabbMax)) continue;
      Solid& solid = Solid::Of(body);
      for (int i = 0; i < int(solid.colliders.size()); ++i) {
        if (!filter.Accepts(*solid.colliders[i])) continue;
        const btTransform at = solid.PlaceOf(i);
        btVector3 low, high;
        solid.ShapeOf(i).getAabb(at, low, high);
        if (reaches(low, high)) call(solid, i, at);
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
    return m_closestHitFraction = hit.m_hitFraction;
  }
};

struct NearestShape final : btCollisionWorld::ConvexResultCallback {
  const btVector3& way;
  const float minCosine;
  btVector3 normal, point;
  bool any = false;
  NearestShape(float fraction, const btVector3& way, float minCosine) : way(way), minCosine(minCosine * way.length()) {
    m_closestHitFraction = fraction;
  }
  float addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
    const bool startsInside = hit.m_hitFraction <= 0, aslant = hit.m_hitNormalLocal.dot(way) > -minCosine;
    if (startsInside || aslant || hit.m_hitFraction >= m_closestHitFraction) return m_closestHitFraction;
    any = true;  // the hit is in world coordinates, despite its names
    normal = hit.m_hitNormalLocal;
    point = hit.m_hitPointLocal;
    return m_closestHitFraction = hit.m_hitFraction;
  }
};

}  // namespace

// Exact: the library's general cast is off by decimetres on a box of some hundred metres.
static void CastRayAtBox(const btVector3& half, const btTransform& at, const btVector3& from, const btVector3& to, CastHit& nearest,
    Collider* collider) {
  const btVector3 start = at.invXform(from), way = at.invXform(to) - start;
  float entry = -1, exit = nearest.fraction;
  btVector3 normal(0, 0, 0);
  for (int i = 0; i < 3; ++i) {
    if (way[i] == 0) {
      if (std::abs(start[i]) > half[i]) return;
      continue;
    }
    const float side = way[i] > 0 ? -half[i] : half[i], enters = (side - start[i]) / way[i];
    if (enters > entry) {
      entry = enters;
      normal.setZero();
      normal[i] = way[i] > 0 ? -1 : 1;
    }
    exit = std::min(exit, (-side - start[i]) / way[i]);
  }
  if (entry >= 0 && entry <= exit) nearest = {entry, from.lerp(to, entry), at.getBasis() * normal, -1, collider};
}

// True if a ray clearly begins inside a hull or misses it. That is true for most rays, and finding the entry point is slow.
static bool IsNoHit(const btConvexPolyhedron& hull, const btVector3& from, const btVector3& to) {
  constexpr float tolerance = .001f;  // m
  float enters = 0, leaves = 1;
  bool beginsInside = true;
  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btScalar* plane = hull.m_faces[i].m_plane;
    const btVector3 outward(plane[0], plane[1], plane[2]);
    const float first = outward.dot(from) + plane[3], last = outward.dot(to) + plane[3];
    beginsInside = beginsInside && first < -tolerance;
    if (first > tolerance && last > tolerance) return true;
    if (first > tolerance) enters = std::max(enters, (first - tolerance) / (first - last));
    else if (last > tolerance) leaves = std::min(leaves, (first - tolerance) / (first - last));
  }
  return beginsInside || enters > leaves;
}

void CastRayAt(Solid& solid, int child, const btTransform& at, const btVector3& from, const btVector3& to, CastHit& nearest) {
  const btCollisionShape& shape = solid.ShapeOf(child);
  if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
    return CastRayAtBox(
        static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin(), at, from, to, nearest, solid.colliders[child]);
  if (shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    const btTransform toMesh = at.inverse();
    MeshHit hit{nearest.fraction};
    CastRayAtMesh(static_cast<const MeshShape&>(shape), toMesh * from, toMesh * to, hit);
    if (hit.triangle >= 0)
      nearest = {hit.fraction, from.lerp(to, hit.fraction), at.getBasis() * hit.normal, hit.triangle, solid.colliders[child]};
    return;
  }
  if (shape.getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE &&
      IsNoHit(*static_cast<const btConvexHullShape&>(shape).getConvexPolyhedron(), at.invXform(from), at.invXform(to)))
    return;
  NearestRay ray(nearest.fraction);
  btCollisionWorld::rayTestSingle(
      btTransform(btQuaternion::getIdentity(), from), btTransform(btQuaternion::getIdentity(), to), &solid.object, &shape, at, ray);
  if (ray.hasHit())
    nearest = {ray.m_closestHitFraction, from.lerp(to, ray.m_closestHitFraction), ray.normal, -1, solid.colliders[child]};
}

void EachOnWay(const btVector3& from, const btVector3& to, const CastFilter& filter,
    const std::function<void(Solid& solid, int child, const btTransform& at)>& call) {
  const CastHit none;
  EachOnWay(from, to, {0, 0, 0}, none, filter, std::cref(call));
}

CastHit CastRay(const btVector3& from, const btVector3& to, const CastFilter& filter) {
  CastHit nearest;
  EachOnWay(from, to, {0, 0, 0}, nearest, filter,
      [&](Solid& solid, int child, const btTransform& at) { CastRayAt(solid, child, at, from, to, nearest); });
  return nearest;
}

void CastShapeAt(Solid& solid, int child, const btTransform& at, const btConvexShape& shape, const btTransform& from,
    const btVector3& way, float minCosine, CastHit& nearest) {
  const btCollisionShape& standing = solid.ShapeOf(child);
  if (standing.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    MeshHit hit{nearest.fraction};
    CastShapeAtMesh(static_cast<const MeshShape&>(standing), at, shape, from, way, minCosine, hit);
    if (hit.triangle >= 0) nearest = {hit.fraction, hit.point, hit.normal, hit.triangle, solid.colliders[child]};
    return;
  }
  NearestShape cast(nearest.fraction, way, minCosine);
  const btTransform to(from.getBasis(), from.getOrigin() + way);
  btCollisionWorld::objectQuerySingle(&shape, from, to, &solid.object, &standing, at, cast, 0);
  if (cast.any) nearest = {cast.m_closestHitFraction, cast.point, cast.normal, -1, solid.colliders[child]};
}

CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& way, const CastFilter& filter) {
  CastHit nearest;
  btVector3 low, high;
  shape.getAabb(btTransform(from.getBasis()), low, high);
  const btVector3 half = (high - low) / 2, middle = from.getOrigin() + (high + low) / 2;
  EachOnWay(middle, middle + way, half, nearest, filter, [&](Solid& solid, int child, const btTransform& at) {
    CastShapeAt(solid, child, at, shape, from, way, filter.minCosine, nearest);
  });
  return nearest;
}

}  // namespace engine::physics
