#include "game/vehicle/physics/CarInput.h"
#include "core/Timers.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

engine::Ref<DriftCar> CarInput::Car() {
  if (mCar) return mCar;
  mCar = object->Get<DriftCar>();
  if (mCar) mCar->DidRespawn.Add<&CarInput::CarRespawned>(this);
  return mCar;
}

void CarInput::AtDestruction() {
  if (mCar) mCar->DidRespawn.Remove<&CarInput::CarRespawned>(this);
  OnDestroyed();
}

void CarInput::OnBoostInput() {
  if (!Car()) return;
  DriftHandling& handling = *mCar->Handling();
  if (handling.IsBraking()) handling.CancelBrakes();
  else handling.TriggerBoost();
}
void CarInput::OnBrakeInput() {
  if (!Car() || !mCar->allowBrake) return;
  DriftHandling& handling = *mCar->Handling();
  if (handling.IsBoosting()) handling.DisengageBoost();
  else handling.ApplyManualBrakes();
}

void CarInput::AfterFrame() {
  constexpr float fadeRate = .66f;      // share per second
  constexpr float minFadeRate = .025f;  // per second
  const float delta = Timers::GameDT();
  _knockSteering -= _knockSteering * delta * fadeRate;
  _knockSteering = engine::MoveTowards(_knockSteering, 0, minFadeRate * delta);
}

}  // namespace KovraEngine
