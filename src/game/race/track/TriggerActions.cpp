#include "game/race/track/TriggerActions.h"
#include "core/RandomNorv.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/Triggers.h"

using engine::Ref, engine::Vector3;

REGISTER(TriggerAnimatorBool);
REGISTER(TriggerAnimatorPlay);
REGISTER(TriggerAnimatorTrigger);
REGISTER(TriggerCameraShake);
REGISTER(TriggerExplosion);
REGISTER(TriggerSceneObjectActivation);
REGISTER(TriggerParticles);
REGISTER(PhysicsActivatable);

// ---- animators

void AnimatorAction::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_Animator);
}

void AnimatorAction::AtCreation() {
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
  if (m_CrossfadeDuration > 0) m_Animator->CrossFade(m_StateName, m_CrossfadeDuration, m_NormalizedTimeOffset);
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
  const Ref<CarCamera> camera = CarCamera::OfRace();
  if (m_ShakeMode == ShakeMode::CarCamera) {
    if (!camera) return;
    camera->ShakeBroad(AmplitudeBroad);
    camera->ShakeFine(AmplitudeFine);
  } else if (impulse) {
    impulse->GenerateImpulse(engine::PositionOf(*this), Vector3(Strength));
  } else if (camera) {
    constexpr float amplitudePerStrength = 1.5f, frequencyPerStrength = 6.5f;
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
    event.ParticleSystem->settings.playsOnEnable = event.PlayOnCreation;
    if (event.PlayOnCreation) event.ParticleSystem->Play();
    else {
      event.ParticleSystem->Stop();
      event.ParticleSystem->Clear();
    }
  }
}

void TriggerParticles::Trigger() {
  for (const ParticleEvent& event : m_ParticleEvents) {
    if (!event.ParticleSystem) continue;
    if (event.PlayOnTrigger) event.ParticleSystem->Play();
    if (event.EmitCount > 0) event.ParticleSystem->Emit(event.EmitCount);
  }
}

void TriggerParticles::Reset() {
  for (const ParticleEvent& event : m_ParticleEvents) {
    if (!event.ParticleSystem) continue;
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
  _rb->SetKinematic(false);
  _rb->SetUseGravity(true);
  _rb->AddForce(initialForce, engine::ForceMode::VelocityChange);
  _rb->AddTorque(initialTorque, engine::ForceMode::VelocityChange);
}

void PhysicsActivatable::Reset() {
  if (!_rb) return;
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
  if (m_Animator && !m_ParamName.empty()) m_Animator->SetTrigger(m_ParamName);
}

void TriggerExplosion::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_OriginProxy);
  FIELD(m_ExplosionScale);
  FIELD(explosionOverride);
  FIELD(m_ExplosionTemplates);
}

// Stores the original scales of the templates, which m_ExplosionScale multiplies. If a template is an object of the level, the
// explosion scales the template itself, which would otherwise grow with each explosion.
void TriggerExplosion::RememberScales() {
  for (const Ref<Explosion>& explosionTemplate : m_ExplosionTemplates)
    mScales.push_back(explosionTemplate ? explosionTemplate->object->Transform()->LocalScale() : engine::Vector3One);
}

void TriggerExplosion::Trigger() {
  if (m_ExplosionTemplates.empty()) return;
  if (mScales.empty()) RememberScales();
  const size_t index = size_t(RandomNorv::Range(0, int(m_ExplosionTemplates.size())));
  const Ref<Explosion> prefab = m_ExplosionTemplates[index];
  const engine::Transform& origin = *(m_OriginProxy ? m_OriginProxy : object->Transform());
  const Ref<Explosion> explosion = prefab ? SpawnExplosion(prefab, origin.Position(), origin.Rotation()) : nullptr;
  if (!explosion) return;
  if (const Ref<engine::SceneObject> dynamic = KovraEngine::TrackManager::DynamicObjects()) explosion->object->SetParent(dynamic);
  explosion->object->Transform()->SetLocalScale(mScales[index] * m_ExplosionScale);
  mActiveExplosions.push_back(explosion);
  Data_Audio::sounds().HelicopterMissileExplode()->Play(explosion->object);
}

Ref<Explosion> TriggerExplosion::SpawnExplosion(Ref<Explosion> prefab, Vector3 position, engine::Quaternion rotation) const {
  const Vector3 up = rotation * engine::Vector3Up;
  if (explosionOverride && PyrotechnicsManager::IsInstantiated())
    return PyrotechnicsManager::Instance()->CreateExplosion(prefab, position, explosionOverride.data, up);
  return EffectsManager::IsInstantiated() ? EffectsManager::Instance()->Spawn(prefab, position, up) : nullptr;
}

void TriggerExplosion::Reset() {
  for (const Ref<Explosion>& explosion : std::exchange(mActiveExplosions, {}))
    if (explosion) explosion->Stop();
}
