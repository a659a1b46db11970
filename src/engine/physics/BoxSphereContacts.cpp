#include "engine/physics/BoxSphereContacts.h"

namespace engine::physics {

void BoxSphereContacts::Register(btCollisionDispatcher& dispatcher) {
  RegisterAlgorithm<BoxSphereContacts>(dispatcher, BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE);
}

BoxSphereContacts::BoxSphereContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
    const btCollisionObjectWrapper* b, Order order)
    : ContactAlgorithm(info, a, b, order), manifold(NewManifold()) {}

BoxSphereContacts::~BoxSphereContacts() { m_dispatcher->releaseManifold(manifold); }

void BoxSphereContacts::FindContacts(const btCollisionObjectWrapper& box, const btCollisionObjectWrapper& sphere,
    const btDispatcherInfo&, btManifoldResult& result) {
  const btVector3 halfExtents = static_cast<const btBoxShape*>(box.getCollisionShape())->getHalfExtentsWithMargin();
  const float radius = static_cast<const btSphereShape*>(sphere.getCollisionShape())->getRadius();
  // Centre of the sphere, in the box's coordinates.
  const btVector3 center = box.getWorldTransform().invXform(sphere.getWorldTransform().getOrigin());

  btVector3 nearest = center;  // closest point of the box
  nearest.setMax(-halfExtents);
  nearest.setMin(halfExtents);
  btVector3 normal = center - nearest;
  float distance = normal.length();  // of the sphere's centre from the box's surface; below 0: inside
  if (distance > 1e-4f) normal /= distance;
  else {  // the centre lies inside: out through the closest side
    const btVector3 depth = halfExtents - center.absolute();
    const int side = depth.minAxis();
    normal.setZero();
    normal[side] = center[side] < 0 ? -1 : 1;
    distance = -depth[side];
    nearest[side] = normal[side] * halfExtents[side];  // moves the point from the centre to that side
  }

  result.setPersistentManifold(manifold);
  manifold->clearManifold();  // there is only one contact, which is computed again in each step
  if (distance < radius + manifold->getContactBreakingThreshold()) {
    const btVector3 worldNormal = box.getWorldTransform().getBasis() * normal;
    const btVector3 pointOnBox = box.getWorldTransform() * nearest;
    const float gap = distance - radius;
    AddContact(result, {.normal = worldNormal, .onSurface = pointOnBox, .onOther = pointOnBox + worldNormal * gap, .gap = gap});
  }
  result.setPersistentManifold(nullptr);
}

}  // namespace engine::physics
