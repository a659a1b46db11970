#pragma once
#include <BulletCollision/CollisionDispatch/btActivatingCollisionAlgorithm.h>
#include <btBulletDynamicsCommon.h>

namespace engine::physics {

// Finds the contact of a sphere with a box. It replaces Bullet's own algorithm, which occasionally pushes a sphere through thin
// or long boxes to the other side.
class BoxSphereContacts final : public btActivatingCollisionAlgorithm {
 public:
  static void Register(btCollisionDispatcher& dispatcher);

  BoxSphereContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
      const btCollisionObjectWrapper* b, bool boxFirst);
  ~BoxSphereContacts() override;

  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info,
      btManifoldResult* result) override;
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&, btManifoldResult*) override {
    return 1;
  }
  void getAllContactManifolds(btManifoldArray& list) override { list.push_back(manifold); }

 private:
  btPersistentManifold* manifold;
  bool boxFirst;
};

}  // namespace engine::physics
