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
  const float delta = Timers::GameDT();
  _knockSteering -= _knockSteering * delta * .66f;
  _knockSteering = engine::MoveTowards(_knockSteering, 0, .025f * delta);
}

}  // namespace KovraEngine
