/*
 * Holds a wall of stones still until it is triggered, blows it apart, limits the speed of the
 * flying stones, and can put the wall back together. The first frame freezes the stones and
 * records their places, which a reset restores, so the recording has to come first. After the
 * trigger, the physics engine moves the stones, and each step only corrects velocities that exceed
 * the limits.
 */
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TriggerablePhysicsEvent);
REGISTER(TutorialTruckWallSmash);

void TutorialTruckWallSmash::Declare(engine::Declaration& d) {
  TriggerableSetPiece::Declare(d);
  FIELD(m_RigidBodies);
  OPTIONAL(m_ForceOrigin);
  FIELD(m_ForceOnTrigger);
  FIELD(m_ForceRadius);
  FIELD(m_ForceUpModifier);
  FIELD(m_MaxVelocityMagnitude);
  FIELD(m_MaxYMagnitude);
}

// The stones are so close together that they would otherwise push each other apart.
static void IgnoreCollisionsBetween(const std::vector<Ref<engine::RigidBody>>& stones) {
  std::vector<Ref<engine::Collider>> colliders;
  for (const Ref<engine::RigidBody>& stone : stones) {
    const Ref<engine::Collider> collider = stone->object->Get<engine::Collider>();
    // Each new collider is paired with all earlier ones, so every pair is handled once: 4 stones
    // make 6 calls.
    for (const Ref<engine::Collider>& other : colliders) engine::Physics::IgnoreCollision(collider, other);
    colliders.push_back(collider);
  }
}

void TutorialTruckWallSmash::AtFirstFrame() {
  for (const Ref<engine::RigidBody>& stone : m_RigidBodies) {
    stone->SetKinematic(true);
    const engine::Transform& transform = *stone->object->Transform();
    mRigidBodyOriginalStates.push_back({stone, transform.LocalPosition(), transform.LocalRotation()});
  }
  IgnoreCollisionsBetween(m_RigidBodies);
}

void TutorialTruckWallSmash::OnTrigger() {
  const Vector3 center = m_ForceOrigin ? m_ForceOrigin->Position() : engine::PositionOf(*this);
  for (const Ref<engine::RigidBody>& stone : m_RigidBodies) {
    // A kinematic body ignores forces, so the stone has to be released before it gets the impulse.
    stone->SetKinematic(false);
    stone->WakeUp();  // the explosion only wakes the stones in its reach
    stone->AddExplosionForce(m_ForceOnTrigger.Random(), center, m_ForceRadius, m_ForceUpModifier, engine::ForceMode::Impulse);
  }
}

void TutorialTruckWallSmash::EachStep() {
  if (!IsTriggered() || m_MaxVelocityMagnitude <= 0) return;
  for (const Ref<engine::RigidBody>& stone : m_RigidBodies) {
    if (stone->IsSleeping()) continue;
    const Vector3 velocity = stone->Velocity();
    Vector3 limitedVelocity = velocity;
    // Cuts the upward speed first and then the total, which shrinks all components alike. With
    // both limits at 10, (0, 20, 10) becomes (0, 10, 10) and then about (0, 7.1, 7.1). Falling is
    // limited only by the total.
    limitedVelocity.y = std::min(limitedVelocity.y, m_MaxYMagnitude);
    limitedVelocity = engine::ClampMagnitude(limitedVelocity, m_MaxVelocityMagnitude);
    if (limitedVelocity != velocity) stone->SetVelocity(limitedVelocity);
  }
}

void TutorialTruckWallSmash::OnReset() {
  for (const RigidBodyState& stone : mRigidBodyOriginalStates) {
    stone.body->Sleep();  // also stops the stone
    stone.body->SetKinematic(true);
    stone.body->object->Transform()->SetLocalPosition(stone.position);
    stone.body->object->Transform()->SetLocalRotation(stone.rotation);
  }
}

}  // namespace KovraEngine
