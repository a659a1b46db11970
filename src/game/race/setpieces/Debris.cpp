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

Ref<engine::SceneObject> Debris::Scatter(Ref<engine::SceneObject> parent, const engine::Transform& place, Vector3 pace) const {
  const Ref<engine::SceneObject> made = object->Copy(parent);
  made->Transform()->SetPositionAndRotation(place.Position(), place.Rotation());
  for (const Ref<engine::RigidBody>& piece : made->All<engine::RigidBody>(engine::Reach::Below)) {
    const Vector3 out = engine::Normalized(engine::PlaceOf(*piece) - place.Position());
    piece->SetVelocity(pace * engine::Random::Range(.75f, 1.05f) + out * m_Out.Random() + Vector3(0, m_Up.Random(), 0));
    piece->SetAngularVelocity(engine::Random::OnUnitSphere() * 7.f);
  }
  for (const Ref<engine::ParticleSystem>& fire : made->All<engine::ParticleSystem>(engine::Reach::Below)) fire->Play();
  return made;
}
void Debris::EachFrame() {
  if ((m_Life -= Timers::GameDT()) <= 0) object->DestroyAtFrameEnd();
}

}  // namespace KovraEngine
