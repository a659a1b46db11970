#pragma once
#include <BulletCollision/CollisionDispatch/btActivatingCollisionAlgorithm.h>
#include "engine/physics/Bullet.h"

namespace engine::physics {

// Base of MeshContacts and BoxSphereContacts, our own searches for contacts, which replace some of Bullet's. They find the contacts
// between a surface, which is the mesh or the box, and another object.
class ContactAlgorithm : public btActivatingCollisionAlgorithm {
 public:
  enum class Order { SurfaceFirst, SurfaceLast };  // position of the surface among the two objects that Bullet passes

  ContactAlgorithm(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
      const btCollisionObjectWrapper* b, Order order)
      : btActivatingCollisionAlgorithm(info, a, b),
        objectA(a->getCollisionObject()),
        objectB(b->getCollisionObject()),
        order(order) {}

 protected:
  // Called in each step in which the bounding boxes of the two objects overlap.
  virtual void FindContacts(const btCollisionObjectWrapper& surface, const btCollisionObjectWrapper& other,
      const btDispatcherInfo& info, btManifoldResult& result) = 0;

  // Returns a new list of contact points for the solver.
  btPersistentManifold* NewManifold() const { return m_dispatcher->getNewManifold(objectA, objectB); }

  struct SurfaceContact {  // in world coordinates
    btVector3 normal;      // unit length, away from the surface
    btVector3 onSurface;
    btVector3 onOther;
    float gap;  // m; below 0: depth of the overlap
  };
  // Adds a contact point to the manifold of `result`.
  void AddContact(btManifoldResult& result, const SurfaceContact& contact) const {
    // Bullet expects the normal to point from the second object to the first, and the contact point to lie on the second object.
    if (order == Order::SurfaceFirst) result.addContactPoint(-contact.normal, contact.onOther, contact.gap);
    else result.addContactPoint(contact.normal, contact.onSurface, contact.gap);
  }

 private:
  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info,
      btManifoldResult* result) final {
    if (order == Order::SurfaceFirst) FindContacts(*a, *b, info, *result);
    else FindContacts(*b, *a, info, *result);
  }
  // Bullet demands this function, but never calls it, since Sweeps.cpp handles fast bodies.
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&, btManifoldResult*) final {
    return 1;  // no impact during the step
  }

  const btCollisionObject* const objectA;
  const btCollisionObject* const objectB;
  const Order order;
};

// Makes Bullet use `Algorithm` for objects with these shapes.
template <class Algorithm> void RegisterAlgorithm(btCollisionDispatcher& dispatcher, int surfaceShape, int otherShape) {
  struct Factory final : btCollisionAlgorithmCreateFunc {
    const ContactAlgorithm::Order order;
    explicit Factory(ContactAlgorithm::Order order) : order(order) {}
    btCollisionAlgorithm* CreateCollisionAlgorithm(
        btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b) override {
      void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(Algorithm));  // the dispatcher also frees this memory
      return new (memory) Algorithm(info, a, b, order);
    }
  };
  static Factory surfaceFirst(ContactAlgorithm::Order::SurfaceFirst);
  static Factory surfaceLast(ContactAlgorithm::Order::SurfaceLast);
  dispatcher.registerCollisionCreateFunc(surfaceShape, otherShape, &surfaceFirst);
  dispatcher.registerCollisionCreateFunc(otherShape, surfaceShape, &surfaceLast);
}

}  // namespace engine::physics
