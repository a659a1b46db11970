#include "game/vehicle/physics/CarInput.h"
#include "core/Timers.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

engine::Ref<DriftCar> CarInput::Car() {
  if (!mCar) SetCar(object->Get<DriftCar>());
  return mCar;
}

void CarInput::SetCar(engine::Ref<DriftCar> car) {
  if (mCar) mCar->DidRespawn.Remove<&CarInput::OnCarRespawned>(this);
  mCar = car;
  if (mCar) mCar->DidRespawn.Add<&CarInput::OnCarRespawned>(this);
}

void CarInput::AtDestruction() {
  SetCar(nullptr);
  OnDestroyed();
}

void CarInput::KnockSteering(float strength) {
  constexpr float steeringPerStrength = .33f;
  _knockSteering = strength * steeringPerStrength;
}

void CarInput::OnBoostInput() {
  const engine::Ref<DriftCar> car = Car();
  if (!car) return;
  DriftHandling& handling = *car->Handling();
  if (handling.IsBraking()) handling.CancelBrakes();  // only the next press boosts
  else handling.TriggerBoost();
}

void CarInput::OnBrakeInput() {
  const engine::Ref<DriftCar> car = Car();
  if (!car || !car->allowBrake) return;
  DriftHandling& handling = *car->Handling();
  if (handling.IsBoosting()) handling.DisengageBoost();  // only the next press brakes
  else handling.ApplyManualBrakes();
}

// Lets the knock fade by about half per second. An additional constant decrease lets it end at 0.
void CarInput::AfterFrame() {
  constexpr float shareLostPerSecond = .66f;
  constexpr float constantDecrease = .025f;  // per second
  const float delta = Timers::GameDT();
  _knockSteering -= _knockSteering * delta * shareLostPerSecond;
  _knockSteering = engine::MoveTowards(_knockSteering, 0, constantDecrease * delta);
}

}  // namespace KovraEngine
