#pragma once
#include <BulletCollision/CollisionDispatch/btActivatingCollisionAlgorithm.h>
#include <btBulletDynamicsCommon.h>

struct btConvexPolyhedron;

namespace engine::physics {

// Contacts of a hull, box or ball, or of a body made of them, with a triangle mesh, in place of Bullet's own: it is faster,
// gives all points of a resting side at once, and a contact has its triangle's own normal, so that seams on a flat road are
// never felt. Meshes are solid from their front only. Hulls and boxes need initializePolyhedralFeatures(), and 64 vertices
// at most.
class MeshContacts final : public btActivatingCollisionAlgorithm {
 public:
  static constexpr float Reach = 0.02f;    // metres; points nearer than this take part before they touch
  static constexpr float LowStep = 0.05f;  // metres; lower steps are ridden over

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

  struct Triangle;  // of the mesh, near the body

 private:
  struct Points;  // of one triangle
  struct Side;    // of all triangles that push the same way

  void Touch(const btCollisionShape& part, int child, const btTransform& at);
  void TouchBall(const btVector3 (&corners)[3], const btVector3& up);
  void TouchHull(const btVector3 (&corners)[3], const btVector3& up);
  bool CameThroughAnotherSide(const btVector3 (&corners)[3], const btVector3& up, const Points& points) const;
  void Add(const Points& points, const btVector3& up);
  void Report(Side& side, int child, btPersistentManifold*& manifold);
  btVector3 Outward(int face) const;

  // A manifold holds four points: one manifold for each side, so that a wall doesn't push out the ground's.
  static constexpr int Sides = 4;
  std::vector<btPersistentManifold*> manifolds;  // those of each child, from the first time that one touches
  const btCollisionObject *first, *second;
  bool meshFirst;
  int meshChild = -1;  // of a compound

  // Of the part in work; the rest is in its own space.
  const btConvexPolyhedron* hull = nullptr;  // none for a ball
  float radius = 0, stepTime = 0;
  btTransform onMesh, toBody, toWorld;  // onMesh: where the mesh is
  const btRigidBody* body = nullptr;
  btManifoldResult* out = nullptr;
  Side* sides = nullptr;
};

}  // namespace engine::physics
