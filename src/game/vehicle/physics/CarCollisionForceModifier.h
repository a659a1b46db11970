#pragma once
#include "engine/core/Event.h"
#include "engine/physics/Contact.h"

namespace KovraEngine {

class DriftCar;

// Component of a breakable object (layer EngineSmashable) that pushes cars when they touch it. CarCollisionResolver calls it.
class CarCollisionForceModifier : public engine::Component {
 public:
  struct ForceProfile {  // a force or a torque along the world's axes; its unit depends on Mode
    engine::Vector3 Force{0};
    engine::ForceMode Mode = engine::ForceMode::Force;
    void Declare(engine::Declaration& d);
  };

  // Set on the object's template; by default, the car isn't pushed.
  ForceProfile m_ForceOnEnter;
  ForceProfile m_TorqueOnEnter;
  ForceProfile m_ForceOnStay;
  ForceProfile m_TorqueOnStay;

  // Raised after the car was pushed: once when the contact begins, and then in each physics step in which it lasts.
  using CollisionEvent = engine::Event<const engine::Contact&, engine::Ref<DriftCar>, engine::Ref<engine::RigidBody>>;
  CollisionEvent CollisionEnter;
  CollisionEvent CollisionStay;

  void HandleCollisionEnter(const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);
  void HandleCollisionStay(const engine::Contact& contact, engine::Ref<DriftCar> car, engine::Ref<engine::RigidBody> carRigidBody);
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
