#include "engine/physics/PhysicsQueries.h"
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <optional>
#include "engine/physics/Casts.h"
#include "engine/physics/SolverWorld.h"

namespace engine {

static constexpr float maxRayLength = 10000;  // m; on longer rays, hits would be off by millimetres

struct CheckedRay {
  Vector3 direction;  // length 1
  float length;       // m
};

// Returns nothing for a ray without length or direction, and logs an error if it isn't finite.
static std::optional<CheckedRay> MakeRay(Vector3 origin, Vector3 direction, float length) {
  const CheckedRay ray{Normalized(direction), std::min(length, maxRayLength)};
  if (!CheckFinite(origin + ray.direction * ray.length, "a ray", nullptr)) return std::nullopt;
  if (ray.length <= 0 || ray.direction == Vector3Zero) return std::nullopt;
  return ray;
}

static RaycastHit ToHit(const CastHit& hit, float length) {
  if (!hit.collider) return {};
  return {
      .point = FromBt(hit.point),
      .normal = FromBt(hit.normal),
      .distance = hit.fraction * length,
      .triangleIndex = hit.triangle,
      .collider = hit.collider,
  };
}

RaycastHit Physics::Raycast(Vector3 origin, Vector3 direction, float length, int mask, Triggers triggers) {
  const std::optional<CheckedRay> ray = MakeRay(origin, direction, length);
  if (!ray) return {};
  SyncTransforms();
  const CastHit hit = CastRay(ToBt(origin), ToBt(origin + ray->direction * ray->length), {mask, triggers});
  return ToHit(hit, ray->length);
}

RaycastHit Physics::Linecast(Vector3 from, Vector3 to, int mask, Triggers triggers) {
  return Raycast(from, to - from, Distance(from, to), mask, triggers);
}

RaycastHit Physics::SphereCast(Vector3 origin, float radius, Vector3 direction, float length, int mask, Triggers triggers) {
  const std::optional<CheckedRay> ray = MakeRay(origin, direction, length);
  if (!ray || !(radius > 0)) return {};
  SyncTransforms();
  const btTransform from(btQuaternion::getIdentity(), ToBt(origin));
  const CastHit hit = CastShape(btSphereShape(radius), from, ToBt(ray->direction * ray->length), {mask, triggers});
  return ToHit(hit, ray->length);
}

int Physics::RaycastAll(std::span<RaycastHit> hits, Vector3 origin, Vector3 direction, float length, int mask, Triggers triggers) {
  const std::optional<CheckedRay> ray = MakeRay(origin, direction, length);
  if (!ray) return 0;
  SyncTransforms();
  const btVector3 from = ToBt(origin), to = ToBt(origin + ray->direction * ray->length);
  size_t count = 0;
  ForEachOnPath(from, to, {mask, triggers}, [&](const CastTarget& target) {
    if (count == hits.size()) return;  // no room for more hits
    CastHit hit;
    CastRayAtCollider(target, from, to, hit);
    if (hit.collider) hits[count++] = ToHit(hit, ray->length);
  });
  return int(count);
}

RaycastHit Collider::Raycast(Vector3 origin, Vector3 direction, float length) const {
  const std::optional<CheckedRay> ray = MakeRay(origin, direction, length);
  if (!ray) return {};
  Physics::SyncTransforms();
  if (!solid) return {};  // not in the world
  const int child = solid->IndexOf(*this);
  CastHit hit;
  CastRayAtCollider({*solid, child, solid->TransformOf(child)}, ToBt(origin), ToBt(origin + ray->direction * ray->length), hit);
  return ToHit(hit, ray->length);
}

// ---- spheres

// Returns true if a shape contains the point, or is within this distance of it.
static bool IsNear(const btVector3& point, float radius, const btConvexShape& shape, const btTransform& transform) {
  // The solver measures distances from the centre of a sphere to the other shape without its margin. The sphere's radius has no
  // effect.
  const btSphereShape dot(.001f);
  const btVector3 firstGuess = transform.getOrigin() - point;  // rough direction to the shape, with which the search begins
  btGjkEpaSolver2::sResults result;
  const bool areSeparate =
      btGjkEpaSolver2::Distance(&dot, btTransform(btQuaternion::getIdentity(), point), &shape, transform, firstGuess, result);
  return !areSeparate || result.distance <= radius + shape.getMargin();
}

static bool IsNearMesh(const btVector3& point, float radius, const btConcaveShape& mesh, const btTransform& transform) {
  struct TriangleTest final : btTriangleCallback {
    btVector3 point;
    float radius;
    bool found = false;
    void processTriangle(btVector3* corners, int, int) override {
      if (found) return;
      btTriangleShape triangle(corners[0], corners[1], corners[2]);
      triangle.setMargin(0);
      found = IsNear(point, radius, triangle, btTransform::getIdentity());
    }
  } test;
  test.point = transform.invXform(point);
  test.radius = radius;
  const btVector3 reach(radius, radius, radius);
  mesh.processAllTriangles(&test, test.point - reach, test.point + reach);
  return test.found;
}

namespace {
struct OverlapSearch final : btBroadphaseAabbCallback {
  const btVector3 point;
  const float radius;
  const CastFilter filter;
  std::vector<Ref<Collider>> found;
  OverlapSearch(const btVector3& point, float radius, const CastFilter& filter) : point(point), radius(radius), filter(filter) {}
  bool process(const btBroadphaseProxy* proxy) override {
    Solid& solid = Solid::Of(proxy);
    for (int i = 0; i < int(solid.colliders.size()); ++i) {
      if (!filter.Accepts(*solid.colliders[i])) continue;
      const btCollisionShape& shape = solid.ShapeOf(i);
      const bool overlaps = shape.isConvex()
          ? IsNear(point, radius, static_cast<const btConvexShape&>(shape), solid.TransformOf(i))
          : IsNearMesh(point, radius, static_cast<const btConcaveShape&>(shape), solid.TransformOf(i));
      if (overlaps) found.push_back(solid.colliders[i]);
    }
    return true;
  }
};
}  // namespace

std::vector<Ref<Collider>> Physics::OverlapSphere(Vector3 center, float radius, int mask, Triggers triggers) {
  if (!CheckFinite(center + Vector3(radius), "a sphere", nullptr) || radius < 0) return {};
  SyncTransforms();
  OverlapSearch search(ToBt(center), radius, {mask, triggers});
  const btVector3 reach(radius, radius, radius);
  Solver::Get().World().broadphase.aabbTest(search.point - reach, search.point + reach, search);
  return std::move(search.found);
}

// ---- collision filters

void Physics::IgnoreCollision(Ref<Collider> a, Ref<Collider> b, bool ignore) {
  const auto setIgnored = [ignore](Collider& collider, const Collider& other) {
    std::erase(collider.ignoredColliders, other.Id());
    if (ignore) collider.ignoredColliders.push_back(other.Id());
  };
  setIgnored(*a, *b);
  setIgnored(*b, *a);
}

void Physics::SetCollisions(const std::array<int, 32>& masks) {
  auto& collisionMask = Solver::Get().collisionMask;
  const int layerCount = int(masks.size());
  for (int a = 0; a < layerCount; ++a) {
    collisionMask[a] = uint32_t(masks[a]);
    for (int b = 0; b < layerCount; ++b)
      if (HasLayer(uint32_t(masks[b]), a)) collisionMask[a] |= 1u << b;
  }
}

void Physics::SyncTransforms() { Solver::Get().ApplyChanges(); }

}  // namespace engine
