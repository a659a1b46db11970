#pragma once
#include <vector>
#include "engine/physics/ContactAlgorithm.h"

namespace engine::physics {

class TriangleContacts;

// Finds the contacts of a triangle mesh with a body: a hull, box or sphere, or a compound of them. It replaces Bullet's own
// algorithm: it is faster, returns all points of a resting side at once, and uses the triangle's own normal, so that seams on a
// flat road have no effect. Bodies only touch the front of triangles.
class MeshContacts final : public ContactAlgorithm {
 public:
  static void Register(btCollisionDispatcher& dispatcher);
  // Size of one instance, for Bullet's m_customCollisionAlgorithmMaxElementSize.
  static int PoolSize() { return sizeof(MeshContacts); }

  using ContactAlgorithm::ContactAlgorithm;
  ~MeshContacts() override;
  void getAllContactManifolds(btManifoldArray& list) override;

 private:
  void FindContacts(const btCollisionObjectWrapper& mesh, const btCollisionObjectWrapper& body, const btDispatcherInfo& info,
      btManifoldResult& result) override;
  // Passes the contacts of a part of the body to the solver. part: its index in the body
  void Report(TriangleContacts& contacts, const btTransform& partToWorld, int part, btManifoldResult& result);

  // Bullet's lists of contact points. Each part of the body has one for each ContactGroup, the points on triangles that face in
  // about the same direction; null until the first contact.
  std::vector<btPersistentManifold*> manifolds;
};

}  // namespace engine::physics
