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

void TutorialTruckWallSmash::AtFirstFrame() {
  for (const Ref<engine::RigidBody>& stone : m_RigidBodies) {
    if (!stone) continue;
    stone->SetKinematic(true);
    IgnoreCollisionsWithEarlierStones(*stone);
    const engine::Transform& transform = *stone->object->Transform();
    mRigidBodyOriginalStates.push_back({stone, transform.LocalPosition(), transform.LocalRotation()});
  }
}

// Turns off collisions between this stone and the earlier ones. The stones of the wall are so close together that they would
// otherwise push each other apart.
void TutorialTruckWallSmash::IgnoreCollisionsWithEarlierStones(const engine::RigidBody& stone) const {
  const Ref<engine::Collider> collider = stone.object->Get<engine::Collider>();
  for (const RigidBodyState& earlier : mRigidBodyOriginalStates) {
    const Ref<engine::Collider> earlierCollider = earlier.body->object->Get<engine::Collider>();
    if (collider && earlierCollider) engine::Physics::IgnoreCollision(collider, earlierCollider);
  }
}

void TutorialTruckWallSmash::OnTrigger() {
  const Vector3 origin = m_ForceOrigin ? m_ForceOrigin->Position() : engine::PositionOf(*this);
  for (const RigidBodyState& state : mRigidBodyOriginalStates) {
    if (!state.body) continue;
    state.body->SetKinematic(false);
    state.body->WakeUp();
    state.body->AddExplosionForce(m_ForceOnTrigger.Random(), origin, m_ForceRadius, m_ForceUpModifier, engine::ForceMode::Impulse);
  }
}

void TutorialTruckWallSmash::EachStep() {
  if (!IsTriggered() || m_MaxVelocityMagnitude <= 0) return;
  for (const RigidBodyState& state : mRigidBodyOriginalStates) {
    if (!state.body || state.body->IsSleeping()) continue;
    const Vector3 velocity = state.body->Velocity();
    const Vector3 limitedVelocity =
        engine::ClampMagnitude(Vector3(velocity.x, std::min(velocity.y, m_MaxYMagnitude), velocity.z), m_MaxVelocityMagnitude);
    if (limitedVelocity != velocity) state.body->SetVelocity(limitedVelocity);
  }
}

void TutorialTruckWallSmash::OnReset() {
  for (const RigidBodyState& state : mRigidBodyOriginalStates) {
    if (!state.body) continue;
    state.body->Sleep();  // loses its velocity
    state.body->SetKinematic(true);
    state.body->object->Transform()->SetLocalPosition(state.position);
    state.body->object->Transform()->SetLocalRotation(state.rotation);
  }
}

}  // namespace KovraEngine
