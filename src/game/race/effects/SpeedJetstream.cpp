/*
 * Compares in each frame whether the stream should show with whether it already does, and calls
 * the start or stop method only when the two differ. The first start makes the effect, and the
 * larger hull if there is one. Later starts and stops reuse them.
 */
#include "game/race/effects/SpeedJetstream.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/effects/HitBox.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine::Effects {

REGISTER(SpeedJetstream);

void SpeedJetstream::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_HitBoxScale);

  // ---- no template calls these yet
  CALL(OnSpeedJetstreamStarted);
  CALL(OnSpeedJetstreamStopped);
}

void SpeedJetstream::EachFrame() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isBoostEndless = DriftHandling::ultraSuperHyperBoostForever;  // set in races with endless boost
  // A crash ends the stream even with endless boost, as does any race state other than running.
  const bool isDriving = car && !car->DidCrash && race && race->EngineState() == ENGINESTATE::running;
  const bool shouldStream = isBoostEndless && isDriving;
  // Without this return, the effect would be started or stopped again in each frame.
  if (shouldStream == isStreaming) return;
  isStreaming = shouldStream;
  if (shouldStream) OnSpeedJetstreamStarted();
  else OnSpeedJetstreamStopped();
}

void SpeedJetstream::SetupFx() {
  const Ref<DriftCar> car = object->Get<DriftCar>();
  // A later start keeps the existing effect. Without a car, there is nothing to bind the effect
  // to.
  if (_speedFx || !car) return;
  // Not used by the game yet: all cars set m_HitBoxScale to 1.
  _speedCollider = m_HitBoxScale == engine::Vector3One ? nullptr : AddHitBox(*car, "SpeedCollider", m_HitBoxScale);
  const auto effectTemplate = engine::Resources::Load<FxSpeedJetstream>("fx_speedJetstream");
  if (!effectTemplate) return;
  _speedFx = effectTemplate->object->Copy(object)->Get<FxSpeedJetstream>();
  _speedFx->Bind(car);
}
void SpeedJetstream::OnSpeedJetstreamStarted() {
  SetupFx();
  if (_speedFx) _speedFx->Play();
  if (_speedCollider) _speedCollider->object->SetActive(true);
}
void SpeedJetstream::OnSpeedJetstreamStopped() {
  if (_speedFx) _speedFx->Stop();
  if (_speedCollider) _speedCollider->object->SetActive(false);
}

}  // namespace KovraEngine::Effects
