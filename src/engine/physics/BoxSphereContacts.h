#pragma once
#include "engine/physics/ContactAlgorithm.h"

namespace engine::physics {

// Finds the contact of a sphere with a box. It replaces Bullet's own algorithm, which occasionally pushes a sphere through thin
// or long boxes to the other side.
class BoxSphereContacts final : public ContactAlgorithm {
 public:
  static void Register(btCollisionDispatcher& dispatcher);

  BoxSphereContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
      const btCollisionObjectWrapper* b, bool isBoxFirst);
  ~BoxSphereContacts() override;

  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info,
      btManifoldResult* result) override;
  void getAllContactManifolds(btManifoldArray& list) override { list.push_back(manifold); }

 private:
  btPersistentManifold* manifold;
  bool isBoxFirst;
};

}  // namespace engine::physics
