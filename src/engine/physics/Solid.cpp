/*
 * Gives static and moving solids one interface: `moving` decides whether a child index picks a
 * part of the compound shape or is ignored. MayCollide reads the layer data that UpdateLayers
 * stored, so that has to run first.
 */
#include "engine/physics/Solid.h"
#include "engine/physics/MovingSolid.h"
#include "engine/physics/Solver.h"

namespace engine::physics {

const btCollisionShape& Solid::ShapeOf(int child) const {
  return moving ? *moving->shape.getChildShape(child) : *object.getCollisionShape();
}

btTransform Solid::TransformOf(int child) const {
  return moving ? object.getWorldTransform() * moving->shape.getChildTransform(child) : object.getWorldTransform();
}

btVector3 Solid::VelocityAt(const btVector3& point) const {
  if (!moving) return {0, 0, 0};
  const btRigidBody& body = moving->rigidBody;
  // Bullet expects the offset from the centre of mass, along the world axes, and adds the spin's
  // share to the linear velocity.
  return body.getVelocityInLocalPoint(point - body.getCenterOfMassPosition());
}

void Solid::UpdateLayers() {
  layers = collisionMask = 0;
  hasTrigger = false;
  for (const Collider* collider : colliders) {
    layers |= LayerBit(collider->object->layer);
    collisionMask |= Solver::Get().CollisionMask(collider->object->layer);
    hasTrigger |= collider->IsTrigger();
  }
}

// Returns true for two pieces of debris that meet at high speed. They pass through each other, which nobody can see.
static bool PassThroughEachOther(const MovingSolid* a, const MovingSolid* b) {
  constexpr float minSpeed = 10;  // m/s
  // Compares squares: 6 m/s head-on against 5 m/s gives 121 > 100, so they pass.
  return a && b && a->body.IsDebris() && b->body.IsDebris() &&
      a->rigidBody.getLinearVelocity().distance2(b->rigidBody.getLinearVelocity()) > minSpeed * minSpeed;
}

bool Solid::MayCollide(const Solid& other) const {
  if (!(collisionMask & other.layers) || PassThroughEachOther(moving, other.moving)) return false;
  // Without a dynamic body, a pair only matters if one side has a trigger.
  bool hasEffect = hasTrigger || other.hasTrigger;
  for (const MovingSolid* solid : {moving, other.moving}) {
    if (!solid) continue;
    if (!solid->body.DetectsCollisions()) return false;
    if (solid->IsDynamic()) hasEffect = true;
  }
  return hasEffect;
}

StaticSolid::StaticSolid(Collider& collider, const btTransform& transform) : Solid{staticObject, nullptr, {&collider}} {
  // Solid::Of casts the void pointer straight back to Solid*, so exactly that type must be stored.
  staticObject.setUserPointer(static_cast<Solid*>(this));
  staticObject.setWorldTransform(transform);
  staticObject.setActivationState(ISLAND_SLEEPING);  // Bullet skips pairs of sleeping objects
}

}  // namespace engine::physics
