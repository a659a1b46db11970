#include "ui/hud/gauges/HUDBoostBarBurndownParticles.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

using namespace engine;

namespace UI {

REGISTER(HUDBoostBarBurndownParticles);

void HUDBoostBarBurndownParticles::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ParticleSystem);
  FIELD(m_FlashEmitter);
  FIELD(m_EmissionCurve);
}

void HUDBoostBarBurndownParticles::AtCreation() {
  mParticles = m_ParticleSystem->object->All<ParticleSystem>(Scope::Descendants, Inactive::Include);
  for (auto& system : mParticles) {
    system->settings.playsOnEnable = false;
    mParticleEmissionRates.push_back(system->settings.rate);
  }
  m_ParticleSystem->Stop(Scope::Self);
  m_ParticleSystem->Clear();
}

void HUDBoostBarBurndownParticles::SetStrength(float strength) {
  for (size_t i = 0; i < mParticles.size(); ++i)
    mParticles[i]->settings.rate = mParticleEmissionRates[i] * m_EmissionCurve.Evaluate(strength);
  const Color flashColor{1, 1, 1, strength};
  m_FlashEmitter->settings.color = flashColor;
  m_FlashEmitter->settings.otherColor = flashColor;
}

void HUDBoostBarBurndownParticles::Play() {
  m_ParticleSystem->Clear();
  m_ParticleSystem->Play();
  m_FlashEmitter->Emit(1);
}

void HUDBoostBarBurndownParticles::Stop() { m_ParticleSystem->Stop(Scope::Self); }

}  // namespace UI
