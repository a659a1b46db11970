#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine::Gameplay {

REGISTER(FormationAttackTargetMarker);

static constexpr float curtainHeight = 9;  // m

void FormationAttackTargetMarker::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Pointer);
  FIELD(m_Ring);
  OPTIONAL(m_Curtain);
}

void FormationAttackTargetMarker::SetCurrentState(State to) {
  if (to == mState) return;
  mState = to;
  stateTime = 0;
  switch (to) {
    case State::LockedOn: Data_Audio::sounds().HelicopterMissileLocked()->Play(object); break;
    case State::Launched: break;  // the sound continues until the projectile has arrived
    case State::Tracking:
    case State::Discarded: Data_Audio::sounds().HelicopterMissileLocked()->Stop(object); break;
  }
}

void FormationAttackTargetMarker::AtDisable() {
  mTrackedObject = nullptr;
  mTrackedObjectSet = false;
  Data_Audio::sounds().HelicopterMissileLocked()->Stop(object);
}

void FormationAttackTargetMarker::DestroyAllActive() {
  for (const engine::Ref<FormationAttackTargetMarker>& marker : engine::SceneObject::AllInScenes<FormationAttackTargetMarker>())
    marker->object->Destroy();
}

void FormationAttackTargetMarker::EachFrame() {
  const bool isProjectileGone = mTrackedObjectSet && (!mTrackedObject || !mTrackedObject->IsActive());
  if (isProjectileGone) {
    object->SetActive(false);
    TrackedObjectLost(this);
    return;
  }
  stateTime += engine::Clock::delta;
  if (m_Pointer && GameEngine::PlayerCar()) TurnPointer();
  if (m_Ring) ShowState();
}

void FormationAttackTargetMarker::TurnPointer() {
  engine::Vector3 toPlayer = GameEngine::CarPosition() - object->Transform()->Position();
  toPlayer.y = 0;
  m_Pointer->SetRotation(engine::LookRotation(toPlayer));
}

// The shader draws each state differently, see assets/shaders/marker.frag.
void FormationAttackTargetMarker::ShowState() {
  static const engine::PropertyId state = "_MarkerState", time = "_MarkerTime";
  engine::PropertyBlock properties;
  properties.SetFloat(state, float(mState));
  properties.SetFloat(time, stateTime);
  const float width = std::max(DamageRadius, 1.f) * 2;
  m_Ring->SetPropertyBlock(properties);
  m_Ring->object->Transform()->SetLocalScale(engine::Vector3(width));
  if (!m_Curtain) return;
  m_Curtain->SetPropertyBlock(properties);
  m_Curtain->object->Transform()->SetLocalPosition({0, curtainHeight / 2, 0});
  m_Curtain->object->Transform()->SetLocalScale({width, curtainHeight, 1});
}

}  // namespace KovraEngine::Gameplay
