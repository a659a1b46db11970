#include "game/vehicle/physics/CarCollisionForceModifier.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Contact, engine::Ref, engine::RigidBody;

namespace KovraEngine {

REGISTER(CarCollisionForceModifier);

void CarCollisionForceModifier::ForceProfile::Declare(engine::Declaration& d) {
  FIELD(Force);
  FIELD(Mode);
}

void CarCollisionForceModifier::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_ForceOnEnter);
  FIELD(m_TorqueOnEnter);
  FIELD(m_ForceOnStay);
  FIELD(m_TorqueOnStay);
}

void CarCollisionForceModifier::HandleCollisionEnter(const Contact& contact, Ref<DriftCar> car, Ref<RigidBody> carRigidBody) {
  carRigidBody->AddForce(m_ForceOnEnter.Force, m_ForceOnEnter.Mode);
  carRigidBody->AddTorque(m_TorqueOnEnter.Force, m_TorqueOnEnter.Mode);
  CollisionEnter(contact, car, carRigidBody);
}

void CarCollisionForceModifier::HandleCollisionStay(const Contact& contact, Ref<DriftCar> car, Ref<RigidBody> carRigidBody) {
  carRigidBody->AddForce(m_ForceOnStay.Force, m_ForceOnStay.Mode);
  carRigidBody->AddTorque(m_TorqueOnStay.Force, m_TorqueOnStay.Mode);
  CollisionStay(contact, car, carRigidBody);
}

}  // namespace KovraEngine
