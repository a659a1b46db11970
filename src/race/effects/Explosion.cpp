/*
 * Plays an explosion's particles, sound and damage together. Creation prepares the delays and
 * switches the damage off; each start rolls rotation and sub-explosions anew and switches it on,
 * and each stop switches it off again.
 */
#include "race/effects/Explosion.h"
#include "core/RandomNorv.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/sound/AudioHost.h"
#include "race/setpieces/ExplosionDamage.h"

using engine::ParticleSystem, engine::Ref;

REGISTER(Explosion);

void Explosion::SubExplosionData::Declare(engine::Declaration& d) { FIELD(RootSystem); FIELD(Delay); FIELD(Probability); }
void Explosion::Declare(engine::Declaration& d) {
  Effect::Declare(d);
  FIELD(m_ParticleSystemRoot);
  FIELD(m_SubExplosions);
  FIELD(m_RandomizeRotation);
  FIELD(m_RandomSeed);
  FIELD(m_AudioEvent);
}

void Explosion::AtCreation() {
  // Delays are added to the systems' own, so this belongs in creation: repeated at each start,
  // they would grow.
  for (const SubExplosionData& sub : m_SubExplosions)
    if (sub.RootSystem) for (Ref<ParticleSystem>& system : sub.RootSystem->object->All<ParticleSystem>(engine::Reach::Below, true)) system->settings.delay += sub.Delay;
  mDamage = object->Get<ExplosionDamage>();
  if (mDamage) mDamage->SetEnabled(false);
}

float Explosion::RandomValue() const {
  if (!m_RandomSeed) return RandomNorv::Value();
  // A new generator for each call gives the same value each time. If that is .4, the turn is 144
  // degrees, and sub-explosions with a probability of .5 show while those with .3 don't.
  return engine::RandomGenerator(m_RandomSeed).Value();
}

void Explosion::OnStarted() {
  object->SetActive(true);
  engine::Transform& place = *object->Transform();
  // Multiplied onto the present rotation, which keeps the tilt that EffectsManager set from the
  // surface's normal.
  if (m_RandomizeRotation) place.SetLocalRotation(place.LocalRotation() * engine::AngleAxis(RandomValue() * 360, engine::Vector3Up));
  for (const SubExplosionData& sub : m_SubExplosions)
    if (sub.RootSystem) sub.RootSystem->object->SetActive(sub.Probability >= 1 || RandomValue() < sub.Probability);
  if (Ref<engine::AudioHost> host = m_AudioEvent.empty() ? nullptr : engine::AudioHost::Find()) host->Play(m_AudioEvent, object);
  if (m_ParticleSystemRoot) m_ParticleSystemRoot->Clear(), m_ParticleSystemRoot->Play();
  if (mDamage) mDamage->SetEnabled(true), mDamage->Clear();
}
void Explosion::OnStopped() {
  if (m_ParticleSystemRoot) m_ParticleSystemRoot->Stop(), m_ParticleSystemRoot->Clear();
  if (mDamage) mDamage->SetEnabled(false);
}
