#pragma once
#include "engine/core/Event.h"
#include "engine/physics/Contact.h"

namespace KovraEngine {

class DriftCar;

// Marks a car's collider, so that triggers can find the car.
class CarCollider : public engine::Component {
 public:
  engine::Ref<DriftCar> car;
  static engine::Ref<DriftCar> CarOf(const engine::Collider& collider);  // null if it doesn't belong to a car
};

// For objects in a level that push cars on contact.
class CarCollisionForceModifier : public engine::Component {
 public:
  struct ForceProfile {
    engine::Vector3 Force{0};
    engine::ForceMode Mode = engine::ForceMode::Force;
    void Declare(engine::Declaration& d);
  };
  ForceProfile m_ForceOnEnter;
  ForceProfile m_TorqueOnEnter;
  ForceProfile m_ForceOnStay;
  ForceProfile m_TorqueOnStay;
  engine::Event<const engine::Contact&, engine::Ref<DriftCar>, engine::Ref<engine::RigidBody>> CollisionEnter;
  engine::Event<const engine::Contact&, engine::Ref<DriftCar>, engine::Ref<engine::RigidBody>> CollisionStay;
  virtual void HandleCollisionEnter(
      const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);
  virtual void HandleCollisionStay(
      const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
