#include "game/race/effects/Explosion.h"
#include "core/NonGameplayRandom.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/sound/AudioHost.h"
#include "game/race/effects/ExposureEffect.h"
#include "game/race/setpieces/ExplosionDamage.h"

using engine::ParticleSystem, engine::Ref, engine::Vector3;

REGISTER(Explosion);

void Explosion::SubExplosionData::Declare(engine::Declaration& d) {
  FIELD(RootSystem);
  FIELD(Delay);
  FIELD(Probability);
}
void Explosion::Declare(engine::Declaration& d) {
  Effect::Declare(d);
  FIELD(m_ParticleSystemRoot);
  FIELD(m_SubExplosions);
  FIELD(m_Flashes);
  FIELD(m_FlashDistanceFudge);
  FIELD(m_RandomizeRotation);
  FIELD(m_RandomSeed);
  FIELD(m_PlaybackSpeed);
  FIELD(m_AudioEvent);
  OPTIONAL(m_AudioSource);
}

std::vector<Ref<ParticleSystem>> Explosion::AllParticleSystems() const {
  return m_ParticleSystemRoot
      ? m_ParticleSystemRoot->object->All<ParticleSystem>(engine::Scope::Descendants, engine::Inactive::Include)
      : std::vector<Ref<ParticleSystem>>();
}

void Explosion::AtCreation() {
  DelaySubExplosions();
  for (const auto& flash : m_Flashes) mFlashPositions.push_back(flash ? flash->LocalPosition() : engine::Vector3Zero);
  mDamage = object->Get<ExplosionDamage>();
  if (mDamage) mDamage->SetEnabled(false);
}
// Delays each sub-explosion as a whole: its parts keep their delays relative to its root.
void Explosion::DelaySubExplosions() {
  for (const SubExplosionData& sub : m_SubExplosions) {
    if (!sub.RootSystem) continue;
    const float additionalDelay = sub.Delay - sub.RootSystem->settings.delay;
    for (Ref<ParticleSystem>& system :
        sub.RootSystem->object->All<ParticleSystem>(engine::Scope::Descendants, engine::Inactive::Include))
      system->settings.delay += additionalDelay;
  }
}

// Returns a random number from 0 to 1. An explosion with a seed gets the same number each time, so its rotation and all its
// sub-explosions depend on a single number.
float Explosion::RandomValue() const {
  return m_RandomSeed ? engine::RandomGenerator(m_RandomSeed).Value() : NonGameplayRandom().Value();
}

void Explosion::ChooseSubExplosions() {
  for (const SubExplosionData& sub : m_SubExplosions)
    if (sub.RootSystem) sub.RootSystem->object->SetActive(sub.Probability >= 1 || RandomValue() < sub.Probability);
}

void Explosion::ResetFlashes() {
  for (size_t i = 0; i < std::min(m_Flashes.size(), mFlashPositions.size()); ++i)
    if (m_Flashes[i]) m_Flashes[i]->SetLocalPosition(mFlashPositions[i]);
}

// Shrinks a flash near the viewer, since it would fill the whole picture.
static void FitToView(engine::Transform& flash, float distance) {
  constexpr float fullSizeDistance = 40;  // m
  constexpr float minSize = .12f;         // share of the full size
  if (const Ref<ParticleSystem> particles = flash.object->Get<ParticleSystem>())
    particles->settings.sizeFactor = engine::Clamp(distance / fullSizeDistance, minSize, 1);
}

void Explosion::PlaceFlashes() {
  ResetFlashes();
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera || m_FlashDistanceFudge == 0) return;  // flashes that stay in their place also keep their size
  for (const Ref<engine::Transform>& flash : m_Flashes) {
    if (!flash) continue;
    const Vector3 position = flash->Position();
    const Vector3 toCamera = camera->object->Transform()->Position() - position;
    flash->SetPosition(position + engine::Normalized(toCamera) * m_FlashDistanceFudge);
    FitToView(*flash, engine::Magnitude(toCamera));
  }
}

// Slow motion should show the debris, so the flashes in front of it pass at their normal speed.
void Explosion::UpdateFlashSpeed() {
  constexpr float minTimeScale = .1f;  // at a lower time scale, the flashes slow down too
  for (const auto& flash : m_Flashes)
    if (const Ref<ParticleSystem> particles = flash ? flash->object->Get<ParticleSystem>() : nullptr)
      particles->settings.timeScale = m_PlaybackSpeed / engine::Clamp(engine::Clock::scale, minTimeScale, 1);
}

// Dazzles the player for a moment if the camera is near and looks towards the fire.
static void Dazzle(Vector3 explosionPosition) {
  constexpr float maxDistance = 45;                      // m
  constexpr float fadeIn = .03f, fadeOut = .3f;          // s
  constexpr float minStrength = .1f;                     // weaker flashes are left out
  constexpr engine::Color glare{.16f, .1f, .04f, .12f};  // colour of the glare at full strength
  const Ref<engine::Camera> camera = engine::Camera::Main();
  const Ref<ExposureEffect> exposure = camera ? camera->object->Get<ExposureEffect>() : nullptr;
  if (!exposure) return;
  const Vector3 toExplosion = explosionPosition - camera->object->Transform()->Position();
  const float closeness = 1 - engine::Magnitude(toExplosion) / maxDistance;
  const float facing = engine::Dot(engine::Normalized(toExplosion), camera->object->Transform()->Forward());
  if (closeness <= 0 || facing <= 0) return;
  const float strength = closeness * facing;
  if (strength > minStrength) exposure->Flash(glare, strength, fadeIn, fadeOut);
}

void Explosion::OnStarted() {
  object->SetActive(true);  // Play can be called while the object is inactive
  engine::Transform& transform = *object->Transform();
  if (m_RandomizeRotation)
    transform.SetLocalRotation(transform.LocalRotation() * engine::AngleAxis(RandomValue() * 360, engine::Vector3Up));
  ChooseSubExplosions();
  PlaceFlashes();

  if (Ref<engine::AudioHost> host = m_AudioEvent.empty() ? nullptr : engine::AudioHost::Find())
    host->Play(m_AudioEvent, m_AudioSource ? m_AudioSource : Ref(object));
  if (m_ParticleSystemRoot) {
    m_ParticleSystemRoot->Clear();
    m_ParticleSystemRoot->Play();
  }
  if (mDamage) {
    mDamage->SetEnabled(true);
    mDamage->Clear();
  }
  Dazzle(transform.Position());
}

void Explosion::OnStopped() {
  if (m_ParticleSystemRoot) {
    m_ParticleSystemRoot->Stop();
    m_ParticleSystemRoot->Clear();
  }
  ResetFlashes();
  if (mDamage) mDamage->SetEnabled(false);
}

void Explosion::EachFrame() {
  if (m_PlaybackSpeed != mCurrentPlaybackSpeed) {
    mCurrentPlaybackSpeed = m_PlaybackSpeed;
    for (Ref<ParticleSystem>& system : AllParticleSystems()) system->settings.timeScale = m_PlaybackSpeed;
  }
  UpdateFlashSpeed();  // flashes have a speed of their own
  Effect::EachFrame();
}

// Timelines control the simulation of the particles, and can play it backwards. An explosion with a seed therefore always starts
// with the same rotation; without a seed, it keeps its current look.
void Explosion::AtControlStart() {
  if (m_RandomSeed) {
    if (m_RandomizeRotation) object->Transform()->SetLocalRotation(engine::AngleAxis(RandomValue() * 360, engine::Vector3Up));
    ChooseSubExplosions();
  }
  PlaceFlashes();
}
