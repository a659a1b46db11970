#include "game/race/effects/SnowController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::ParticleSystem;

REGISTER(SnowController);

void SnowController::Declare(engine::Declaration& d) {
  WeatherController::Declare(d);
  OPTIONAL(m_SnowParticles);
  OPTIONAL(m_MistParticles);
}

void SnowController::AtEnable() {
  if (!IsSetup()) return;
  lastPosition = Camera()->object->Transform()->Position();
  ShowScreenParticles(true);
  EachEmitter([](ParticleSystem& emitter) { emitter.object->SetActive(true); });
  SetEmittersActive(isActive);
  EachFrame();
}
void SnowController::AtDisable() {
  ShowScreenParticles(false);
  EachEmitter([](ParticleSystem& emitter) { emitter.object->SetActive(false); });
}

// Also removes existing flakes: they move with the camera, and would follow it under a roof.
void SnowController::SetEmittersActive(bool active) {
  isActive = active;
  SetEmitting(active);
  EachEmitter([active](ParticleSystem& emitter) {
    if (active) {
      emitter.Play();
    } else {
      emitter.Stop();
      emitter.Clear();
    }
  });
}

void SnowController::EachFrame() {
  if (!IsSetup()) return;
  MeasureSpeed();
  UpdateScreenParticleEmitterSizes();
  if (m_SnowParticles) m_SnowParticles->object->Transform()->SetLocalPosition({0, m_SnowFlakeHeights.Lerp(speedFraction), 0});
  // At full speed, mist drifts faster, is denser and disappears sooner.
  if (m_MistParticles) {
    constexpr float maxSpeedFactor = 2, maxLifeFactor = 5, maxStrength = 5;
    m_MistParticles->settings.speedFactor = speedFraction * maxSpeedFactor;
    m_MistParticles->settings.lifeFactor = std::max((1 - speedFraction) * maxLifeFactor, 1.f);
    m_MistParticles->strength = std::max(speedFraction, .1f) * maxStrength;
  }
  RotateNewParticles();
}

// Snow falls straight down, and mist stays level, however the camera tilts.
void SnowController::AfterFrame() {
  if (!IsSetup()) return;
  if (m_SnowParticles) m_SnowParticles->object->Transform()->SetRotation(engine::Euler(90, 0, 0));
  if (!m_MistParticles) return;
  const engine::Vector3 angles = m_MistParticles->object->Transform()->EulerAngles();
  m_MistParticles->object->Transform()->SetEulerAngles({0, angles.y, angles.z});
}
