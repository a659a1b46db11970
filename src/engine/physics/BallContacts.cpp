/*
 * Computes the contact between a sphere and a box for Bullet, as at most one point per call.
 * Register installs a factory for each order of the pair, and the order travels as boxFirst into
 * processCollision. There the sphere's centre is brought into the box's coordinates and clamped to
 * the box, which gives a normal and a gap that are then reported in world coordinates.
 */
#include "engine/physics/BallContacts.h"

namespace engine::physics {

void BallContacts::Register(btCollisionDispatcher& dispatcher) {
  struct Create final : btCollisionAlgorithmCreateFunc {
    explicit Create(bool boxFirst) { m_swapped = boxFirst; }
    btCollisionAlgorithm* CreateCollisionAlgorithm(
        btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b) override {
      return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(BallContacts))) BallContacts(info, a, b, m_swapped);
    }
  };
  // Static, since the dispatcher keeps these pointers after Register returns.
  static Create ballFirst(false), boxFirst(true);
  dispatcher.registerCollisionCreateFunc(SPHERE_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE, &ballFirst);
  dispatcher.registerCollisionCreateFunc(BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, &boxFirst);
}

BallContacts::BallContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
    const btCollisionObjectWrapper* b, bool boxFirst)
    : btActivatingCollisionAlgorithm(info, a, b),
      manifold(info.m_dispatcher1->getNewManifold(a->getCollisionObject(), b->getCollisionObject())),
      boxFirst(boxFirst) {}

BallContacts::~BallContacts() { m_dispatcher->releaseManifold(manifold); }

void BallContacts::processCollision(
    const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo&, btManifoldResult* result) {
  const auto *ball = boxFirst ? b : a, *box = boxFirst ? a : b;
  const btVector3 half = static_cast<const btBoxShape*>(box->getCollisionShape())->getHalfExtentsWithMargin();
  const float radius = static_cast<const btSphereShape*>(ball->getCollisionShape())->getRadius();
  const btVector3 center = box->getWorldTransform().invXform(ball->getWorldTransform().getOrigin());

  btVector3 nearest = center;  // closest point of the box
  // Clamps per axis: with half (1, 1, 1), a centre at (3, 0.5, 0) gives (1, 0.5, 0) and distance
  // 2.
  nearest.setMax(-half);
  nearest.setMin(half);
  btVector3 normal = center - nearest;
  float distance = normal.length();
  if (distance > 1e-4f) normal /= distance;
  else {  // the centre lies inside: out through the closest side
    const btVector3 depth = half - center.absolute();
    const int side = depth.minAxis();
    normal.setZero();
    normal[side] = center[side] < 0 ? -1 : 1;
    // Negative, so that the gap covers the way out plus the radius: 0.2 deep with radius 0.5 gives
    // -0.7.
    distance = -depth[side];
    nearest[side] = normal[side] * half[side];
  }

  result->setPersistentManifold(manifold);
  manifold->clearManifold();
  if (distance < radius + manifold->getContactBreakingThreshold()) {
    const btVector3 out = box->getWorldTransform().getBasis() * normal, onBox = box->getWorldTransform() * nearest;
    const float gap = distance - radius;
    // Bullet wants the normal to point from the second body to the first, and the point on the
    // second. If that is the ball, the normal flips and the point moves by the gap to the ball's
    // surface.
    if (boxFirst) result->addContactPoint(-out, onBox + out * gap, gap);
    else result->addContactPoint(out, onBox, gap);
  }
  result->setPersistentManifold(nullptr);
}

}  // namespace engine::physics
