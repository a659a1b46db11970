/*
 * Finds what a ray or a moving sphere hits, and which colliders a resting sphere touches. Each
 * query checks its input first, then applies pending changes of transforms, and only then looks
 * for colliders. Rays and sphere casts share QueryPath, whose length turns the fraction of a hit
 * back into metres. Overlaps go from the bounding boxes in the broadphase to exact tests of single
 * colliders. The last part edits the lists and masks that decide which colliders collide.
 */
#include "engine/physics/PhysicsQueries.h"
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <optional>
#include "engine/physics/Casts.h"
#include "engine/physics/CheckFinite.h"
#include "engine/physics/Conversions.h"
#include "engine/physics/SolverWorld.h"

namespace engine {

// ---- rays

namespace {
struct QueryPath {
  btVector3 from;
  btVector3 offset;  // from the beginning to the end
  float length;      // m, above 0

  btVector3 To() const { return from + offset; }
};
}  // namespace

// Returns nothing for a path without length or direction, or if it isn't finite, which is logged.
static std::optional<QueryPath> MakePath(Vector3 origin, Vector3 direction, float length) {
  constexpr float maxLength = 10000;  // m; on longer paths, hits would be off by millimetres
  // The limit must come before the multiplication: an infinite length times the direction (0, 0,
  // 1) would give NaN for x and y. A length of NaN stays NaN here and fails the check below.
  length = std::min(length, maxLength);
  direction = Normalized(direction);
  const Vector3 offset = direction * length;
  if (!CheckFinite("a ray", nullptr, origin + offset)) return std::nullopt;
  if (length <= 0 || direction == Vector3Zero) return std::nullopt;
  return QueryPath{.from = ToBt(origin), .offset = ToBt(offset), .length = length};
}

static RaycastHit ToRaycastHit(const CastHit& hit, const QueryPath& path) {
  if (!hit.collider) return {};
  // The fraction counts from the start of the path: .25 of a path of 40 m is a distance of 10 m.
  return {
      .point = FromBt(hit.point),
      .normal = FromBt(hit.normal),
      .distance = hit.fraction * path.length,
      .triangleIndex = hit.triangle,
      .collider = hit.collider,
  };
}

RaycastHit Physics::Raycast(Vector3 origin, Vector3 direction, float length, int mask, Triggers triggers) {
  const std::optional<QueryPath> path = MakePath(origin, direction, length);
  if (!path) return {};
  SyncTransforms();
  return ToRaycastHit(CastRay(path->from, path->To(), {mask, triggers}), *path);
}

RaycastHit Physics::Linecast(Vector3 from, Vector3 to, int mask, Triggers triggers) {
  // Raycast normalizes the difference, so the length is passed separately. Two equal points give
  // no path, and so no hit.
  return Raycast(from, to - from, Distance(from, to), mask, triggers);
}

RaycastHit Physics::SphereCast(Vector3 origin, float radius, Vector3 direction, float length, int mask, Triggers triggers) {
  const std::optional<QueryPath> path = MakePath(origin, direction, length);
  // Written as a negation, so that a radius of NaN is refused too.
  if (!path || !(radius > 0)) return {};
  SyncTransforms();
  const btSphereShape sphere(radius);
  const btTransform start(btQuaternion::getIdentity(), path->from);
  return ToRaycastHit(CastShape({sphere, start, path->offset}, {mask, triggers}), *path);
}

int Physics::RaycastAll(std::span<RaycastHit> hits, Vector3 origin, Vector3 direction, float length, int mask, Triggers triggers) {
  const std::optional<QueryPath> path = MakePath(origin, direction, length);
  if (!path) return 0;
  SyncTransforms();
  size_t count = 0;
  ForEachOnPath(path->from, path->To(), {mask, triggers}, [&](const CastTarget& target) {
    // Later targets are still visited, but not cast at, so the order of the visits decides which
    // hits are kept.
    if (count == hits.size()) return;  // no room for more hits
    CastHit hit;
    CastRayAtCollider(target, path->from, path->To(), hit);
    if (hit.collider) hits[count++] = ToRaycastHit(hit, *path);
  });
  return int(count);
}

RaycastHit Collider::Raycast(Vector3 origin, Vector3 direction, float length) const {
  const std::optional<QueryPath> path = MakePath(origin, direction, length);
  if (!path) return {};
  Physics::SyncTransforms();
  // Checked after the synchronization, so that it sees the state that pending changes lead to.
  if (!solid) return {};  // the collider is disabled, or has no shape
  CastHit hit;
  CastRayAtCollider(CastTarget(*solid, solid->IndexOf(*this)), path->from, path->To(), hit);
  return ToRaycastHit(hit, *path);
}

// ---- spheres

// Returns true if a shape contains the centre of a sphere, or touches the sphere.
static bool TouchesConvex(const btConvexShape& shape, const btTransform& transform, const btVector3& center, float radius) {
  // Bullet measures from the centre of a sphere, whatever its radius is, to the other shape without its margin.
  const btSphereShape sphere(radius);
  const btVector3 firstGuess = transform.getOrigin() - center;  // rough direction to the shape, with which the search begins
  btGjkEpaSolver2::sResults result;
  const bool isCenterOutside =
      btGjkEpaSolver2::Distance(&sphere, btTransform(btQuaternion::getIdentity(), center), &shape, transform, firstGuess, result);
  // If the centre is within the shape, the distance isn't needed. Otherwise, with a radius of .5
  // and a margin of .04, a distance of .53 counts as touching, and .55 doesn't.
  return !isCenterOutside || result.distance <= radius + shape.getMargin();
}

static bool TouchesMesh(const btConcaveShape& mesh, const btTransform& transform, const btVector3& center, float radius) {
  // In the mesh's own space
  struct SphereTest final : btTriangleCallback {
    btVector3 center;
    float radius;
    bool touches = false;
    void processTriangle(btVector3* corners, int, int) override {
      // The callback can't end the search, so after the first contact it skips the other
      // triangles.
      if (touches) return;
      btTriangleShape triangle(corners[0], corners[1], corners[2]);
      triangle.setMargin(0);
      touches = TouchesConvex(triangle, btTransform::getIdentity(), center, radius);
    }
  } test;
  // Moving the sphere once is cheaper than moving each triangle. The radius stays the same, since
  // a rigid transform keeps lengths.
  test.center = transform.invXform(center);
  test.radius = radius;
  const btVector3 reach(radius, radius, radius);
  mesh.processAllTriangles(&test, test.center - reach, test.center + reach);
  return test.touches;
}

static bool TouchesCollider(const Solid& solid, int child, const btVector3& center, float radius) {
  const btCollisionShape& shape = solid.ShapeOf(child);
  const btTransform transform = solid.TransformOf(child);
  if (shape.isConvex()) return TouchesConvex(static_cast<const btConvexShape&>(shape), transform, center, radius);
  return TouchesMesh(static_cast<const btConcaveShape&>(shape), transform, center, radius);
}

std::vector<Ref<Collider>> Physics::OverlapSphere(Vector3 center, float radius, int mask, Triggers triggers) {
  // The sum isn't finite if the centre or the radius isn't, so one check covers both. Radius 0 is
  // allowed, and tests a point.
  if (!CheckFinite("a sphere", nullptr, center + Vector3(radius)) || radius < 0) return {};
  SyncTransforms();

  struct ColliderSearch final : btBroadphaseAabbCallback {
    btVector3 center;
    float radius;
    CastFilter filter;
    std::vector<Ref<Collider>> found;
    // Called for bounding boxes that overlap the box around the sphere. A proxy stands for a whole
    // solid, so its colliders are tested one by one, with the cheap filter first.
    bool process(const btBroadphaseProxy* proxy) override {
      const Solid& solid = Solid::Of(proxy);
      for (int i = 0; i < int(solid.colliders.size()); ++i)
        if (filter.Accepts(*solid.colliders[i]) && TouchesCollider(solid, i, center, radius)) found.push_back(solid.colliders[i]);
      return true;  // continues the search
    }
  } search;
  search.center = ToBt(center);
  search.radius = radius;
  search.filter = {mask, triggers};
  const btVector3 reach(radius, radius, radius);
  Solver::Get().World().broadphase.aabbTest(search.center - reach, search.center + reach, search);
  // Members of a local variable aren't moved implicitly: without std::move, the vector would be
  // copied.
  return std::move(search.found);
}

// ---- which colliders collide

void Physics::IgnoreCollision(Ref<Collider> a, Ref<Collider> b, bool ignore) {
  const auto setIgnored = [ignore](Collider& collider, const Collider& other) {
    // Removing the id first avoids duplicates if a pair is ignored twice. With ignore = false, the
    // removal is all that is needed.
    std::erase(collider.ignoredColliders, other.Id());
    if (ignore) collider.ignoredColliders.push_back(other.Id());
  };
  setIgnored(*a, *b);
  setIgnored(*b, *a);
}

void Physics::SetCollisions(const std::array<int, 32>& masks) {
  auto& collisionMasks = Solver::Get().collisionMasks;
  for (int a = 0; a < int(masks.size()); ++a) {
    collisionMasks[a] = uint32_t(masks[a]);
    // Makes the masks symmetric: if only masks[3] contains layer 5, collisionMasks[5] still gets
    // the bit of layer 3. The condition reads only the input, so the order of the layers doesn't
    // matter.
    for (int b = 0; b < int(masks.size()); ++b)
      if (HasLayer(uint32_t(masks[b]), a)) collisionMasks[a] |= LayerBit(b);
  }
}

void Physics::SyncTransforms() { Solver::Get().ApplyChanges(); }

}  // namespace engine
