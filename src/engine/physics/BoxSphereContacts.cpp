#include "engine/physics/BoxSphereContacts.h"

namespace engine::physics {

void BoxSphereContacts::Register(btCollisionDispatcher& dispatcher) {
  RegisterAlgorithm<BoxSphereContacts>(dispatcher, BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE);
}

BoxSphereContacts::BoxSphereContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
    const btCollisionObjectWrapper* b, Order order)
    : ContactAlgorithm(info, a, b, order), manifold(NewManifold()) {}

BoxSphereContacts::~BoxSphereContacts() { m_dispatcher->releaseManifold(manifold); }

namespace {
// The point on the surface of a box that is closest to another point, in the box's coordinates.
struct SurfacePoint {
  btVector3 position;
  btVector3 normal;  // unit length, away from the box
  float distance;    // of the other point from the surface, in m; below 0: it is inside the box
};
}  // namespace

static SurfacePoint ClosestPoint(const btVector3& halfExtents, const btVector3& to) {
  btVector3 closest = to;
  closest.setMax(-halfExtents);
  closest.setMin(halfExtents);
  btVector3 normal = to - closest;
  const float distance = normal.length();
  constexpr float minDistance = 1e-4f;  // m; a shorter vector would give an inaccurate normal
  if (distance > minDistance) {
    normal /= distance;
    return {.position = closest, .normal = normal, .distance = distance};
  }

  // The other point is inside the box, so the closest side counts.
  const btVector3 depths = halfExtents - to.absolute();
  const int axis = depths.minAxis();
  normal.setZero();
  normal[axis] = to[axis] < 0 ? -1 : 1;
  closest[axis] = normal[axis] * halfExtents[axis];
  return {.position = closest, .normal = normal, .distance = -depths[axis]};
}

void BoxSphereContacts::FindContacts(const btCollisionObjectWrapper& box, const btCollisionObjectWrapper& sphere,
    const btDispatcherInfo&, btManifoldResult& result) {
  const btVector3 halfExtents = static_cast<const btBoxShape*>(box.getCollisionShape())->getHalfExtentsWithMargin();
  const float radius = static_cast<const btSphereShape*>(sphere.getCollisionShape())->getRadius();
  const btTransform& boxToWorld = box.getWorldTransform();
  const btVector3 sphereCenter = boxToWorld.invXform(sphere.getWorldTransform().getOrigin());  // in the box's coordinates
  const SurfacePoint closest = ClosestPoint(halfExtents, sphereCenter);

  result.setPersistentManifold(manifold);
  manifold->clearManifold();  // there is only one contact, which is computed again in each step
  if (closest.distance < radius + manifold->getContactBreakingThreshold()) {
    const btVector3 normal = boxToWorld.getBasis() * closest.normal;
    const btVector3 onBox = boxToWorld * closest.position;
    const float gap = closest.distance - radius;
    AddContact(result, {.normal = normal, .onSurface = onBox, .onOther = onBox + normal * gap, .gap = gap});
  }
  result.setPersistentManifold(nullptr);
}

}  // namespace engine::physics
