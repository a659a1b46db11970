#pragma once
#include "engine/physics/ContactAlgorithm.h"

namespace engine::physics {

// Finds the contact of a sphere with a box. It replaces Bullet's own algorithm, which occasionally pushes a sphere through thin
// or long boxes to the other side.
class BoxSphereContacts final : public ContactAlgorithm {
 public:
  static void Register(btCollisionDispatcher& dispatcher);

  BoxSphereContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
      const btCollisionObjectWrapper* b, Order order);
  ~BoxSphereContacts() override;

  void getAllContactManifolds(btManifoldArray& list) override { list.push_back(manifold); }

 private:
  void FindContacts(const btCollisionObjectWrapper& box, const btCollisionObjectWrapper& sphere, const btDispatcherInfo& info,
      btManifoldResult& result) override;

  btPersistentManifold* manifold;
};

}  // namespace engine::physics
