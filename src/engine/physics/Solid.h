#pragma once
#include <algorithm>
#include <vector>
#include "engine/physics/Bullet.h"
#include "engine/physics/Collider.h"
#include "engine/physics/LayerMask.h"

// The objects with which Bullet, the physics library, simulates colliders and bodies. Only for source files of this folder.
namespace engine::physics {

struct MovingSolid;

// An object of Bullet. A MovingSolid is a body with all its colliders, a StaticSolid a single collider without a body. `child` is
// the index of a collider in it.
struct Solid {
  btCollisionObject& object;         // Bullet's object
  MovingSolid* const moving;         // this object as a MovingSolid; null if it is static
  std::vector<Collider*> colliders;  // a moving object's colliders are in the same order as the parts of its collision shape

  static Solid& Of(const btCollisionObject* object) { return *static_cast<Solid*>(object->getUserPointer()); }
  static Solid& Of(const btBroadphaseProxy* proxy) { return Of(static_cast<btCollisionObject*>(proxy->m_clientObject)); }

  // ---- a single collider
  // child: index from Bullet's contacts, which is invalid for static colliders
  Collider& ColliderAt(int child) const { return *colliders[moving ? child : 0]; }
  int IndexOf(const Collider& collider) const {
    return int(std::find(colliders.begin(), colliders.end(), &collider) - colliders.begin());
  }
  const btCollisionShape& ShapeOf(int child) const;
  btTransform TransformOf(int child) const;  // in world coordinates

  btVector3 VelocityAt(const btVector3& point) const;  // both in world coordinates

  // ---- collisions
  uint32_t layers = 0;         // layer mask: layers of the colliders
  uint32_t collisionMask = 0;  // layer mask: layers that the colliders collide with
  bool hasTrigger = false;
  void UpdateLayers();  // updates the three members above, since the layers of scene objects can change at any time
  // Returns false if no pair of the solids' colliders can have an effect. See Solver::CanCollide for a single pair.
  bool MayCollide(const Solid& other) const;
};

struct StaticSolid : Solid {
  btCollisionObject staticObject;
  StaticSolid(Collider& collider, const btTransform& transform);
};

}  // namespace engine::physics
