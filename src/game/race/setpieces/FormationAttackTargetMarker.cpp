/*
 * Shows where a projectile is going to hit and warns of it by sound. The owner sets the state and,
 * at the launch, hands over the projectile's object, which the marker then watches every frame.
 * Once that object is destroyed or inactive, the marker deactivates itself and raises
 * TrackedObjectLost, so that its owner can release it. Until then it turns and scales its parts
 * and passes the state and its age to the shader.
 */
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Vector3;

namespace KovraEngine::Gameplay {

REGISTER(FormationAttackTargetMarker);

void FormationAttackTargetMarker::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Ring);
  FIELD(m_Curtain);
  FIELD(m_Pointer);
}

void FormationAttackTargetMarker::SetCurrentState(State to) {
  // Callers may set the same state every frame. Without this check the time would restart and the
  // sound would be played again.
  if (to == mState) return;
  mState = to;
  stateTime = 0;
  switch (to) {
    case State::LockedOn: Data_Audio::sounds().HelicopterMissileLocked()->Play(object); break;
    case State::Launched: break;  // the sound continues until the projectile is gone
    case State::Tracking:
    case State::Discarded: Data_Audio::sounds().HelicopterMissileLocked()->Stop(object); break;
  }
}

void FormationAttackTargetMarker::AtDisable() {
  // Otherwise a marker that is used again could take the previous projectile for its own and
  // vanish at once.
  mTrackedObject.reset();
  Data_Audio::sounds().HelicopterMissileLocked()->Stop(object);
}

void FormationAttackTargetMarker::DestroyAllActive() {
  for (const engine::Ref<FormationAttackTargetMarker>& marker : engine::SceneObject::AllInScenes<FormationAttackTargetMarker>())
    marker->object->Destroy();
}

void FormationAttackTargetMarker::EachFrame() {
  // An empty optional means that nothing has been launched yet; a null reference inside it means
  // that the projectile was destroyed.
  const bool isProjectileGone = mTrackedObject && (!TrackedObject() || !TrackedObject()->IsActive());
  if (isProjectileGone) {
    object->SetActive(false);
    TrackedObjectLost(this);
    return;
  }
  stateTime += engine::Clock::delta;
  TurnPointerToPlayer();
  FitSizeToDamageRadius();
  ShowState();
}

void FormationAttackTargetMarker::TurnPointerToPlayer() {
  if (!GameEngine::PlayerCar()) return;
  Vector3 toPlayer = GameEngine::CarPosition() - object->Transform()->Position();
  toPlayer.y = 0;
  m_Pointer->SetRotation(engine::LookRotation(toPlayer));
}

void FormationAttackTargetMarker::FitSizeToDamageRadius() {
  constexpr float minRadius = 1;      // m
  constexpr float curtainHeight = 9;  // m
  const float diameter = std::max(DamageRadius, minRadius) * 2;
  m_Ring->object->Transform()->SetLocalScale(Vector3(diameter));

  engine::Transform& curtain = *m_Curtain->object->Transform();
  curtain.SetLocalPosition({0, curtainHeight / 2, 0});  // raised by half its height, since its origin is at its centre
  curtain.SetLocalScale({diameter, curtainHeight, 1});
}

// The shader draws each state differently, see assets/shaders/marker.frag.
void FormationAttackTargetMarker::ShowState() {
  static const engine::PropertyId state = "_MarkerState", time = "_MarkerTime";
  engine::PropertyBlock properties;
  properties.SetFloat(state, float(mState));
  properties.SetFloat(time, stateTime);
  m_Ring->SetPropertyBlock(properties);
  m_Curtain->SetPropertyBlock(properties);
}

}  // namespace KovraEngine::Gameplay
