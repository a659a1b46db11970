#pragma once
#include <vector>
#include "engine/physics/ContactAlgorithm.h"

namespace engine::physics {

struct ContactGroup;

// Finds the contacts of a convex hull, box or sphere, or of a compound of them, with a triangle mesh. It replaces Bullet's own
// algorithm: it is faster, returns all points of a resting side at once, and uses the triangle's own normal, so that seams on a
// flat road have no effect. Bodies only touch the front of triangles. Hulls and boxes need initializePolyhedralFeatures(), and 64
// vertices at most.
class MeshContacts final : public ContactAlgorithm {
 public:
  static constexpr float ContactMargin = 0.02f;  // metres; points closer than this already count as contacts
  static constexpr float StepHeight = 0.05f;     // metres; bodies pass over lower steps

  static void Register(btCollisionDispatcher& dispatcher);
  // Size of one instance, for the library's m_customCollisionAlgorithmMaxElementSize.
  static int PoolSize() { return sizeof(MeshContacts); }

  MeshContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
      const btCollisionObjectWrapper* b, bool meshFirst);
  ~MeshContacts() override;

  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info,
      btManifoldResult* result) override;
  void getAllContactManifolds(btManifoldArray& list) override;

 private:
  struct Children {  // indices within compounds, for the solver
    int body;
    int mesh;
  };
  // Passes a group of points to the solver. Creates `manifold`, the library's list of contact points, if it is null.
  void Report(ContactGroup& group, const btTransform& partToWorld, Children children, btPersistentManifold*& manifold,
      btManifoldResult& result);

  std::vector<btPersistentManifold*> manifolds;  // four for each child of the body's shape; null until their first contact
  const btCollisionObject* objectA;
  const btCollisionObject* objectB;
  bool meshFirst;  // true if object A is the mesh
};

}  // namespace engine::physics
