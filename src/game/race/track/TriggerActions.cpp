/*
 * Carries out what happens when a trigger fires: animator changes, camera shakes, switching
 * objects, particles and the release of physics bodies. Trigger applies the effect, and Reset
 * restores the earlier state where the action has one to restore. AtCreation prepares for both: it
 * finds the animator or body, records the starting pose, and brings the target into its state
 * before the trigger. Reset can therefore run again and again between triggers, but relies on what
 * AtCreation has stored.
 */
#include "game/race/track/TriggerActions.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/race/cameras/CarCamera.h"

using engine::Ref, engine::Vector3;

REGISTER(TriggerAnimatorBool);
REGISTER(TriggerAnimatorPlay);
REGISTER(TriggerCameraShake);
REGISTER(TriggerSceneObjectActivation);
REGISTER(TriggerParticles);
REGISTER(PhysicsActivatable);
REGISTER(TriggerAnimatorTrigger);

// ---- animators

void AnimatorAction::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_Animator);
}

void AnimatorAction::AtCreation() {
  // The animator has to be found before Reset, which would otherwise do nothing.
  if (!m_Animator) m_Animator = object->Get<engine::Animator>();
  Reset();
}

void TriggerAnimatorBool::Declare(engine::Declaration& d) {
  AnimatorAction::Declare(d);
  FIELD(m_ParamName);
  FIELD(m_ParamValue);
}

void TriggerAnimatorBool::Trigger() {
  if (m_Animator && !m_ParamName.empty()) m_Animator->SetBool(m_ParamName, m_ParamValue);
}

void TriggerAnimatorBool::Reset() {
  if (!m_Animator || m_ParamName.empty()) return;
  // If the trigger sets the bool to true, this sets it to false, and the other way round, so a
  // later Trigger always changes the value.
  m_Animator->SetBool(m_ParamName, !m_ParamValue);
  m_Animator->Update(0);  // takes effect immediately
}

void TriggerAnimatorPlay::Declare(engine::Declaration& d) {
  AnimatorAction::Declare(d);
  FIELD(m_StateName);
  FIELD(m_Layer);
  FIELD(m_CrossfadeDuration);
  FIELD(m_NormalizedTimeOffset);
}

void TriggerAnimatorPlay::Trigger() {
  if (!m_Animator || m_StateName.empty()) return;
  // With a duration of zero or less there is nothing to blend, so the state starts at once.
  if (m_CrossfadeDuration > 0) m_Animator->BlendInto(m_StateName, m_CrossfadeDuration, m_NormalizedTimeOffset);
  else m_Animator->Play(m_StateName, m_NormalizedTimeOffset);
}

// ---- the camera

void TriggerCameraShake::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_ShakeMode);
  FIELD(Strength);
  OPTIONAL(impulse);
  FIELD(AmplitudeBroad);
  FIELD(AmplitudeFine);
}

void TriggerCameraShake::Trigger() {
  // Independent mode without an impulse asset doesn't return here. It goes on to the last branch,
  // which shakes the race's camera and so does nothing if there is none.
  if (m_ShakeMode == ShakeMode::Independent && impulse)
    return impulse->GenerateImpulse(engine::PositionOf(*this), Vector3(Strength));

  const Ref<CarCamera> camera = CarCamera::OfRace();
  if (!camera) return;
  if (m_ShakeMode == ShakeMode::CarCamera) {
    camera->ShakeBroad(AmplitudeBroad);
    camera->ShakeFine(AmplitudeFine);
  } else {
    constexpr float amplitudePerStrength = 1.5f;
    constexpr float frequencyPerStrength = 6.5f;
    // A Strength of 2 gives an amplitude of 3 and a frequency of 13, so stronger shakes are also
    // faster.
    camera->ShakeImpulse(Strength * amplitudePerStrength, Strength * frequencyPerStrength);
  }
}

// ---- objects

void TriggerSceneObjectActivation::Item::Declare(engine::Declaration& d) {
  FIELD(Target);
  FIELD(ActivatedOnTrigger);
  FIELD(ActivatedOnStart);
}

void TriggerSceneObjectActivation::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_Items);
}

void TriggerSceneObjectActivation::Trigger() {
  // Set before the targets change, because activating a target can lead to this object's
  // AtCreation, which would reset everything if the flag were still false.
  mTriggered = true;
  for (const Item& item : m_Items)
    if (item.Target) item.Target->SetActive(item.ActivatedOnTrigger);
}

void TriggerSceneObjectActivation::Reset() {
  mTriggered = false;
  for (const Item& item : m_Items)
    if (item.Target) item.Target->SetActive(item.ActivatedOnStart);
}

void TriggerParticles::ParticleEvent::Declare(engine::Declaration& d) {
  FIELD(ParticleSystem);
  FIELD(PlayOnCreation);
  FIELD(PlayOnTrigger);
  FIELD(EmitCount);
}

void TriggerParticles::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_ClearAllOnReset);
  FIELD(m_ParticleEvents);
}

void TriggerParticles::AtCreation() {
  for (const ParticleEvent& event : m_ParticleEvents) {
    if (!event.ParticleSystem) continue;
    // Overwrites the effect's own setting, so that enabling it later follows PlayOnCreation too.
    event.ParticleSystem->settings.playsOnEnable = event.PlayOnCreation;
    if (event.PlayOnCreation) {
      event.ParticleSystem->Play();
    } else {
      event.ParticleSystem->Stop();
      // Stopping ends the emission; clearing also removes particles that are already in the air.
      event.ParticleSystem->Clear();
    }
  }
}

void TriggerParticles::Trigger() {
  for (const ParticleEvent& event : m_ParticleEvents) {
    if (!event.ParticleSystem) continue;
    // The two options are independent. With PlayOnTrigger false and an EmitCount of 20, the
    // trigger gives a single burst of 20 particles.
    if (event.PlayOnTrigger) event.ParticleSystem->Play();
    if (event.EmitCount > 0) event.ParticleSystem->Emit(event.EmitCount);
  }
}

void TriggerParticles::Reset() {
  for (const ParticleEvent& event : m_ParticleEvents) {
    if (!event.ParticleSystem) continue;
    // Effects that play from creation keep running through a reset; at most their present
    // particles are cleared.
    if (!event.PlayOnCreation) event.ParticleSystem->Stop();
    if (m_ClearAllOnReset) event.ParticleSystem->Clear();
  }
}

void PhysicsActivatable::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(initialForce);
  FIELD(initialTorque);
}

void PhysicsActivatable::AtCreation() {
  // The pose is local, so a reset puts the body back in the right place even if its parent has
  // moved since.
  _initialPosition = object->Transform()->LocalPosition();
  _initialRotation = object->Transform()->LocalRotation();
  _rb = object->Get<engine::RigidBody>();
  if (!_rb) return;
  _rb->SetKinematic(true);
  _rb->SetUseGravity(false);
  _rb->SetInterpolated(true);
}

void PhysicsActivatable::Trigger() {
  if (!_rb) return;
  // The body must be released first, since forces have no effect on a kinematic body.
  _rb->SetKinematic(false);
  _rb->SetUseGravity(true);
  // VelocityChange ignores the mass: an initialForce of 5 upwards adds 5 m/s to a light and a
  // heavy body alike. A second trigger without a reset adds it again.
  _rb->AddForce(initialForce, engine::ForceMode::VelocityChange);
  _rb->AddTorque(initialTorque, engine::ForceMode::VelocityChange);
}

void PhysicsActivatable::Reset() {
  if (!_rb) return;
  // Made kinematic before it is moved, so that the simulation doesn't carry its motion on from the
  // restored pose.
  _rb->SetKinematic(true);
  _rb->SetUseGravity(false);
  object->Transform()->SetLocalPosition(_initialPosition);
  object->Transform()->SetLocalRotation(_initialRotation);
}

// ---- not used by levels yet

void TriggerAnimatorTrigger::Declare(engine::Declaration& d) {
  AnimatorAction::Declare(d);
  FIELD(m_ParamName);
}

void TriggerAnimatorTrigger::Trigger() {
  // Reset comes here too, so the result depends on the animator's current state: two calls in a
  // row lead there and back.
  if (m_Animator && !m_ParamName.empty()) m_Animator->SetTrigger(m_ParamName);
}
