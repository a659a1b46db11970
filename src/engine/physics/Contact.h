#pragma once
#include <span>
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace engine {

struct ContactPoint {
  Vector3 position;  // m, in world coordinates
  Vector3 normal;    // unit length, away from the other object; for a car on flat ground: +y
};

// Argument of AtContactBegin, AtContactStay and AtContactEnd, which are called on the components of both objects: those beside the
// RigidBody or, if there is none, beside the collider. There is one call for each collider of the other object. At that time, the
// bodies already have their velocities after the collision. AtContactEnd isn't called if one of the colliders was destroyed, or its
// object deactivated.
struct Contact {
  Ref<SceneObject> object;  // the other object: the one with the body, or with the collider if it has no body
  Ref<Collider> collider;   // the other object's collider
  Ref<RigidBody> body;      // the other object's body; null: it is static
  // Points at which the two objects touch, on any collider of the object that gets the callback. Empty when the contact ends. Only
  // valid during the callback.
  std::span<const ContactPoint> points;
  // Velocity of the other object relative to this one, before the collision, in m/s.
  Vector3 relativeVelocity{0};
};

}  // namespace engine
