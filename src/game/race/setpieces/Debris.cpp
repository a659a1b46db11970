/*
 * Turns a template into flying wreckage: Scatter copies it, throws the rigid bodies of the copy
 * outwards and starts its particle systems, while the template itself stays unchanged. The copy
 * then counts down its own m_Life in EachFrame and removes itself.
 */
#include "game/race/setpieces/Debris.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(Debris);

void Debris::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Out);
  FIELD(m_Up);
  FIELD(m_Life);
}

Ref<engine::SceneObject> Debris::Scatter(
    Ref<engine::SceneObject> parent, const engine::Transform& transform, Vector3 velocity) const {
  constexpr float spin = 7;  // rad/s
  const Ref<engine::SceneObject> debris = object->Copy(parent);
  // Must come before the loop, which measures the outward direction of each piece from this
  // position.
  debris->Transform()->SetPositionAndRotation(transform.Position(), transform.Rotation());
  for (const Ref<engine::RigidBody>& piece : debris->All<engine::RigidBody>(engine::Scope::Descendants)) {
    const Vector3 outwards = engine::Normalized(engine::PositionOf(*piece) - transform.Position());
    const float upSpeed = m_Up.Random();
    const float outSpeed = m_Out.Random();
    // Share of the velocity before the explosion that the piece keeps.
    const float inheritedShare = engine::Random::Range(.75f, 1.05f);
    // At 40 m/s before the explosion, pieces keep between 30 and 42 m/s, so they also spread along
    // the direction of travel.
    piece->SetVelocity(velocity * inheritedShare + outwards * outSpeed + Vector3(0, upSpeed, 0));
    piece->SetAngularVelocity(engine::Random::OnUnitSphere() * spin);
  }
  for (const Ref<engine::ParticleSystem>& fire : debris->All<engine::ParticleSystem>(engine::Scope::Descendants)) fire->Play();
  return debris;
}

void Debris::EachFrame() {
  m_Life -= Timers::GameDT();
  if (m_Life <= 0) object->DestroyAtFrameEnd();
}

}  // namespace KovraEngine
