#pragma once
#include <span>
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace engine {

struct ContactPoint {
  Vector3 position;  // in the world
  Vector3 normal;    // length 1, away from the other object: +y on flat ground
};

// What AtContactBegin, AtContactStay and AtContactEnd are told, on the object with the body, or the collider's own when
// it has none. One for each other collider, with the points of all own colliders. Velocities are already the solved ones.
struct Contact {
  Ref<SceneObject> object;               // that was hit: the one with the other body, else the collider's own
  Ref<Collider> collider;                // the other's
  Ref<RigidBody> body;                   // the other's; none: it stands still
  std::span<const ContactPoint> points;  // none at the end of a contact; they last as long as the callback
  Vector3 relativeVelocity{0};           // m/s, the other body's less the own, before they met
};

}  // namespace engine
