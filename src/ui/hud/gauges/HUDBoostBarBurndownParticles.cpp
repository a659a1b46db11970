/*
 * Drives the sparks and the single flash of a burning boost, both of which SetStrength scales by
 * the boost that is left.
 */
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
  // Has to be read before the first SetStrength, which overwrites the setting. Each strength is
  // applied to this stored rate, so that repeated calls don't add up.
  mEmissionRate = m_ParticleSystem->settings.rate;
  m_ParticleSystem->settings.playsOnEnable = false;
  m_ParticleSystem->Stop();
  m_ParticleSystem->Clear();
}

void HUDBoostBarBurndownParticles::SetStrength(float strength) {
  m_ParticleSystem->settings.rate = mEmissionRate * m_EmissionCurve.Evaluate(strength);
  const Color flashColor{1, 1, 1, strength};
  m_FlashEmitter->settings.color = flashColor;
  m_FlashEmitter->settings.otherColor = flashColor;
}

void HUDBoostBarBurndownParticles::Play() {
  // Removes sparks that are left from an earlier boost.
  m_ParticleSystem->Clear();
  m_ParticleSystem->Play();
  m_FlashEmitter->Emit(1);
}

void HUDBoostBarBurndownParticles::Stop() { m_ParticleSystem->Stop(); }

}  // namespace UI
