#pragma once
#include <span>
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace engine {

struct ContactPoint {
  Vector3 position;  // in world coordinates
  Vector3 normal;    // unit length, away from the other object: +y on flat ground
};

// Argument of AtContactBegin, AtContactStay and AtContactEnd. They are called on the object with the body, or on that with the
// collider if it has no body, once for each collider that it touches. At that time, the bodies already have their velocities after
// the collision. AtContactEnd isn't called if one of the colliders was destroyed, or the object deactivated.
struct Contact {
  Ref<SceneObject> object;               // the other object: the one with the body, or with the collider if it has no body
  Ref<Collider> collider;                // of the other object
  Ref<RigidBody> body;                   // of the other object; null: static
  std::span<const ContactPoint> points;  // of all own colliders; empty at the end of a contact; only valid during the callback
  Vector3 relativeVelocity{0};           // m/s before the collision: the other body's velocity minus the own
};

}  // namespace engine
