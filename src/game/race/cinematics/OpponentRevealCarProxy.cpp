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

  // Takes the car from the physics, and gives it to the animation.
  car->SetAnimationControlled();
  engine::RigidBody& body = *car->Handling()->carRB;
  body.SetVelocity(engine::Vector3Zero);
  body.SetAngularVelocity(engine::Vector3Zero);
  body.SetKinematic(true);
  mOriginalParent = mVehicle->object->Parent();
  m_AnimationSwapper->ReplaceWithVehicle(mVehicle);
}

void OpponentRevealCarProxy::Unbind() {
  if (!mCar) return;
  if (mNitroSequence) mNitroSequence->Stop();
  mNitroSequence = nullptr;
  SetNitro(false);
  for (Ref<FxExhaust> exhaust : mVehicle->ExhaustFx) exhaust->ResetNitroAngle();
  if (mCar->Audio()) mCar->Audio()->Rev(0, {.isIntro = true});  // lets the engine idle

  // Puts the car on its place on the grid, even if the player has skipped the animation.
  m_AnimationSwapper->ReleaseVehicle(mOriginalParent);
  engine::Transform& transform = *mVehicle->object->Transform();
  transform.SetLocalPosition(engine::Vector3Zero);
  transform.SetLocalRotation({1, 0, 0, 0});

  // From now on, the proxy shows the last pose of its animation.
  m_Animator->SetKeepStateOnDisable(true);
  m_Animator->SetEnabled(false);

  mCar->SetPhysicsControlled();
  mCar->Handling()->carRB->SetKinematic(false);
  mCar->Handling()->SetSpeed(0);
  mCar = nullptr;
  mVehicle = nullptr;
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

void OpponentRevealCarProxy::TriggerNitro() {
  if (mCar && !mNitroSequence) mNitroSequence = StartRoutine(NitroBursts());
}

// Lights the nitro for short bursts, with pauses between them, until Unbind stops it. Runs in every frame instead of waiting for
// the next burst, since the engine's sound needs Rev in each frame.
engine::Routine OpponentRevealCarProxy::NitroBursts() {
  bool isOn = false;
  float timeLeft = m_NitroSettings.InitialDelay.Random();  // s of this burst or pause
  while (true) {
    timeLeft -= Timers::GameDT();
    if (timeLeft <= 0) {
      isOn = !isOn;
      SetNitro(isOn);
      // Frequency is the length of a pause, in spite of its name.
      timeLeft = isOn ? m_NitroSettings.Duration.Random() : m_NitroSettings.Frequency.Random();
      if (isOn && m_NitroSettings.CameraShake)
        m_NitroSettings.CameraShake->GenerateImpulse(mVehicle->object->Transform()->Position());
    }
    if (mCar->Audio()) mCar->Audio()->Rev(isOn ? 1.f : 0.f, {.revUp = isOn, .isIntro = true});
    co_await engine::NextFrame();
  }
}

}  // namespace KovraEngine::Cinematics::OpponentReveal
