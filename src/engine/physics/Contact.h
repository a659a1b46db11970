#pragma once
#include <span>
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace engine {

struct ContactPoint {
  Vector3 position;  // position of the contact in world coordinates
  Vector3 normal;    // unit length, away from the other object: +y on flat ground
};

// Argument of AtContactBegin, AtContactStay and AtContactEnd. They are called on the object with the body, or on that with the
// collider if it has no body, once for each collider that it touches. At that time, the bodies already have their velocities after
// the collision. AtContactEnd isn't called if one of the colliders was destroyed, or the object deactivated.
struct Contact {
  Ref<SceneObject> object;  // the other object: the one with the body, or with the collider if it has no body
  Ref<Collider> collider;   // the other object's collider
  Ref<RigidBody> body;      // the other object's body; null: it is static
  // Points at which the two objects touch, on any collider of the object that gets the callback. Empty when the contact ends. Only
  // valid during the callback.
  std::span<const ContactPoint> points;
  // Before the collision, in m/s: the other body's velocity minus that of the object that gets the callback.
  Vector3 relativeVelocity{0};
};

}  // namespace engine
