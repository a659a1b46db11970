#pragma once
#include <BulletCollision/CollisionDispatch/btActivatingCollisionAlgorithm.h>
#include "engine/physics/Bullet.h"

namespace engine::physics {

// Base of MeshContacts and BoxSphereContacts, our own searches for contacts, which replace some of Bullet's.
class ContactAlgorithm : public btActivatingCollisionAlgorithm {
 public:
  using btActivatingCollisionAlgorithm::btActivatingCollisionAlgorithm;
  // The library demands this function, but never calls it, since Sweeps.cpp handles fast bodies.
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&, btManifoldResult*) final {
    return 1;  // no impact during the step
  }
};

// Creates an `Algorithm` for each pair of objects. isReversed: true if the library passes the two objects in the opposite order,
// such as sphere and box instead of box and sphere. The algorithm gets this flag.
template <class Algorithm> struct AlgorithmFactory final : btCollisionAlgorithmCreateFunc {
  const bool isReversed;
  explicit AlgorithmFactory(bool isReversed) : isReversed(isReversed) {}
  btCollisionAlgorithm* CreateCollisionAlgorithm(
      btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b) override {
    void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(Algorithm));  // the dispatcher also frees this memory
    return new (memory) Algorithm(info, a, b, isReversed);
  }
};

}  // namespace engine::physics
