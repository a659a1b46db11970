#include "engine/physics/BoxSphereContacts.h"

namespace engine::physics {

void BoxSphereContacts::Register(btCollisionDispatcher& dispatcher) {
  static AlgorithmFactory<BoxSphereContacts> sphereFirst(false), boxFirst(true);
  dispatcher.registerCollisionCreateFunc(SPHERE_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE, &sphereFirst);
  dispatcher.registerCollisionCreateFunc(BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, &boxFirst);
}

BoxSphereContacts::BoxSphereContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
    const btCollisionObjectWrapper* b, bool isBoxFirst)
    : ContactAlgorithm(info, a, b),
      manifold(info.m_dispatcher1->getNewManifold(a->getCollisionObject(), b->getCollisionObject())),
      isBoxFirst(isBoxFirst) {}

BoxSphereContacts::~BoxSphereContacts() { m_dispatcher->releaseManifold(manifold); }

void BoxSphereContacts::processCollision(
    const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo&, btManifoldResult* result) {
  const auto *sphere = isBoxFirst ? b : a, *box = isBoxFirst ? a : b;
  const btVector3 halfExtents = static_cast<const btBoxShape*>(box->getCollisionShape())->getHalfExtentsWithMargin();
  const float radius = static_cast<const btSphereShape*>(sphere->getCollisionShape())->getRadius();
  // Centre of the sphere, in the box's coordinates.
  const btVector3 center = box->getWorldTransform().invXform(sphere->getWorldTransform().getOrigin());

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

  result->setPersistentManifold(manifold);
  manifold->clearManifold();  // there is only one contact, which is computed again in each step
  if (distance < radius + manifold->getContactBreakingThreshold()) {
    // Bullet expects the normal to point from the second object to the first, and the contact point to lie on the second object.
    const btVector3 worldNormal = box->getWorldTransform().getBasis() * normal;
    const btVector3 pointOnBox = box->getWorldTransform() * nearest;
    const float gap = distance - radius;
    const btVector3 pointOnSphere = pointOnBox + worldNormal * gap;
    if (isBoxFirst) result->addContactPoint(-worldNormal, pointOnSphere, gap);
    else result->addContactPoint(worldNormal, pointOnBox, gap);
  }
  result->setPersistentManifold(nullptr);
}

}  // namespace engine::physics
