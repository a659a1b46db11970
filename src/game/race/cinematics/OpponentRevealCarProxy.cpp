#include "game/race/cinematics/OpponentRevealCarProxy.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/cinematics/VehicleAnimationSwapper.h"
#include "game/race/effects/FxExhaust.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine::Cinematics::OpponentReveal {

REGISTER(OpponentRevealCarProxy);

void OpponentRevealCarProxy::NitroSettings::Declare(engine::Declaration& d) {
  FIELD(InitialDelay);
  FIELD(Duration);
  FIELD(Frequency);
  OPTIONAL(CameraShake);
  FIELD(Angle);
}

void OpponentRevealCarProxy::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Animator);
  FIELD(m_AnimationSwapper);
  FIELD(m_NitroSettings);
  CALL(TriggerNitro);
}

void OpponentRevealCarProxy::Bind(Ref<DriftCar> car) {
  if (car == mCar) return;
  Unbind();
  mCar = car;
  mVehicle = car->vehicle;

  // The car stands still on the grid.
  car->SetAnimationControlled();
  engine::RigidBody& body = *car->Handling()->carRB;
  body.SetVelocity(engine::Vector3Zero);
  body.SetAngularVelocity(engine::Vector3Zero);
  body.SetKinematic(true);

  // Only its vehicle, the visible part, moves with the animation.
  mOriginalParent = mVehicle->object->Parent();
  m_AnimationSwapper->ReplaceWithVehicle(mVehicle);
}

void OpponentRevealCarProxy::Unbind() {
  if (!mCar) return;
  StopNitro();
  ReturnVehicle();

  // Stops the animation for good: it doesn't restart if the object is activated again.
  m_Animator->SetKeepStateOnDisable(true);
  m_Animator->SetEnabled(false);

  mCar->SetPhysicsControlled();
  mCar->Handling()->carRB->SetKinematic(false);
  mCar->Handling()->SetSpeed(0);
  mCar = nullptr;
  mVehicle = nullptr;
}

// Puts the vehicle back on its car, wherever the animation has moved the vehicle: the player may have skipped the rest.
void OpponentRevealCarProxy::ReturnVehicle() {
  m_AnimationSwapper->ReleaseVehicle(mOriginalParent);
  engine::Transform& transform = *mVehicle->object->Transform();
  transform.SetLocalPosition(engine::Vector3Zero);
  transform.SetLocalRotation({1, 0, 0, 0});
}

// ---- nitro

void OpponentRevealCarProxy::SetNitro(bool on) {
  for (Ref<FxExhaust> exhaust : mVehicle->ExhaustFx) {
    if (on) {
      exhaust->SetNitroAngle(m_NitroSettings.Angle);
      exhaust->PlayNitro(mCar->Handling()->GetDefaultBoostFXStrength());
    } else {
      exhaust->StopNitro();
    }
  }
  m_Animator->SetBool("Nitro", on);  // for animations with a pose of their own during a boost
}

void OpponentRevealCarProxy::RevEngine(bool on) {
  if (mCar->Audio()) mCar->Audio()->Rev(on ? 1.f : 0.f, {.revUp = on, .isIntro = true});
}

void OpponentRevealCarProxy::TriggerNitro() {
  if (mCar && !mNitroSequence) mNitroSequence = StartRoutine(NitroBursts());
}

void OpponentRevealCarProxy::StopNitro() {
  if (mNitroSequence) mNitroSequence->Stop();
  mNitroSequence = nullptr;
  SetNitro(false);
  for (Ref<FxExhaust> exhaust : mVehicle->ExhaustFx) exhaust->ResetNitroAngle();
  RevEngine(false);
}

// Alternates between bursts of nitro and pauses, until StopNitro ends the routine.
engine::Routine OpponentRevealCarProxy::NitroBursts() {
  const NitroSettings& settings = m_NitroSettings;
  bool isBurst = false;
  float timeLeft = settings.InitialDelay.Random();  // s until the burst or the pause ends
  while (true) {
    timeLeft -= Timers::GameDT();
    if (timeLeft <= 0) {
      isBurst = !isBurst;
      SetNitro(isBurst);
      timeLeft = isBurst ? settings.Duration.Random() : settings.Frequency.Random();
      if (isBurst && settings.CameraShake) settings.CameraShake->GenerateImpulse(engine::PositionOf(*mVehicle));
    }
    RevEngine(isBurst);  // repeated in each frame, since sounds may be switched on at any time
    co_await engine::NextFrame();
  }
}

}  // namespace KovraEngine::Cinematics::OpponentReveal
