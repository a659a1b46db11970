#pragma once
#include <span>
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace engine {

struct ContactPoint {
  Vector3 position;  // m, in world coordinates
  Vector3 normal;    // unit length, away from the other object; for a car on flat ground: +y
};

// Argument of AtContactBegin, AtContactStay and AtContactEnd. Both objects get these callbacks, on the components beside their
// RigidBody or, if they have none, beside the collider. An object gets one call for each collider that it touches. At that time,
// the bodies already have their velocities after the collision. AtContactEnd isn't called if one of the colliders was destroyed, or
// if the object that would get the call is inactive.
struct Contact {
  // ---- the other object
  Ref<SceneObject> object;  // with the body or, if there is none, with the collider
  Ref<Collider> collider;
  Ref<RigidBody> body;  // null: the object is static

  // ---- the contact
  std::span<const ContactPoint> points;  // with that collider; only valid during the callback, and empty when the contact ends
  Vector3 relativeVelocity{0};           // m/s, of the other object relative to this one, before the collision
};

}  // namespace engine
