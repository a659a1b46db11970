#pragma once
#include <BulletCollision/CollisionDispatch/btActivatingCollisionAlgorithm.h>
#include <btBulletDynamicsCommon.h>
#include <vector>

struct btConvexPolyhedron;

namespace engine::physics {

// Finds the contacts of a convex hull, box or sphere, or of a compound of them, with a triangle mesh. It replaces Bullet's
// own algorithm: it is faster, returns all points of a resting side at once, and uses the triangle's own normal, so that
// seams on a flat road have no effect. Meshes are solid from the front only. Hulls and boxes need
// initializePolyhedralFeatures(), and 64 vertices at most.
class MeshContacts final : public btActivatingCollisionAlgorithm {
 public:
  static constexpr float ContactMargin = 0.02f;  // metres; points closer than this already count as contacts
  static constexpr float StepHeight = 0.05f;     // metres; bodies pass over lower steps

  static void Register(btCollisionDispatcher& dispatcher);
  // The configuration's m_customCollisionAlgorithmMaxElementSize must be at least this.
  static int PoolSize() { return sizeof(MeshContacts); }

  MeshContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
      const btCollisionObjectWrapper* b, bool meshFirst);
  ~MeshContacts() override;

  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info,
      btManifoldResult* result) override;
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&, btManifoldResult*) override {
    return 1;
  }
  void getAllContactManifolds(btManifoldArray& list) override;

  struct Triangle;  // a triangle of the mesh near the body

 private:
  struct Points;        // contact points of one triangle
  struct ContactGroup;  // contact points of all triangles that push in a similar direction

  void CollidePart(const btCollisionShape& part, int child, const btTransform& transform);
  void CollideSphere(const btVector3 (&corners)[3], const btVector3& normal);
  void CollideHull(const btVector3 (&corners)[3], const btVector3& normal);
  bool CameThroughAnotherSide(const btVector3 (&corners)[3], const btVector3& normal, const Points& points) const;
  void Add(const Points& points, const btVector3& normal);
  void Report(ContactGroup& group, int child, btPersistentManifold*& manifold);
  btVector3 FaceNormal(int face) const;

  // A manifold only holds four points. Each direction has one of its own, so that a wall's points don't replace those of the
  // ground.
  static constexpr int GroupCount = 4;
  std::vector<btPersistentManifold*> manifolds;  // `GroupCount` for each child shape, created at its first contact
  const btCollisionObject* objectA;
  const btCollisionObject* objectB;
  bool meshFirst;
  int meshIndex = -1;  // in a compound

  // State for the part that is being processed; positions are in its own space.
  const btConvexPolyhedron* hull = nullptr;  // null for a sphere
  float radius = 0;
  float stepTime = 0;
  btTransform meshToWorld;
  btTransform meshToPart;
  btTransform partToWorld;
  const btRigidBody* body = nullptr;
  btManifoldResult* out = nullptr;
  ContactGroup* groups = nullptr;
};

}  // namespace engine::physics
