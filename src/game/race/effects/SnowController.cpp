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
  Show(true);
  SetEmittersActive(isActive);
  EachFrame();  // so that the first frame is already correct
}
void SnowController::AtDisable() { Show(false); }

// Switches the objects of all particles on or off. SetEmittersActive leaves them on, and only interrupts the snow.
void SnowController::Show(bool show) {
  ShowScreenParticles(show);
  EachEmitter([show](ParticleSystem& emitter) { emitter.object->SetActive(show); });
}

// Starts or stops the snow. Stopping also removes the existing flakes: they move with the camera, and would follow it under a roof.
void SnowController::SetEmittersActive(bool active) {
  isActive = active;
  SetEmitting(active);  // starts or stops the flakes in front of the lens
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
  if (m_MistParticles) UpdateMist();
  RotateNewParticles();
}

// The faster the camera, the faster and denser the mist drifts, and the sooner it disappears.
void SnowController::UpdateMist() {
  // Factors of the usual values.
  constexpr float speedAtFullSpeed = 2;
  constexpr float lifetimeAtRest = 5, minLifetime = 1;
  constexpr float countAtFullSpeed = 5;  // number of particles
  constexpr float minShare = .1f;        // at rest, this share of them remains
  m_MistParticles->settings.speedFactor = speedFraction * speedAtFullSpeed;
  m_MistParticles->settings.lifeFactor = std::max((1 - speedFraction) * lifetimeAtRest, minLifetime);
  m_MistParticles->strength = std::max(speedFraction, minShare) * countAtFullSpeed;
}

// Keeps the snow falling straight down, and the mist from tilting up or down with the camera.
void SnowController::AfterFrame() {
  if (!IsSetup()) return;
  if (m_SnowParticles) m_SnowParticles->object->Transform()->SetRotation(engine::Euler(90, 0, 0));
  if (!m_MistParticles) return;
  const engine::Vector3 angles = m_MistParticles->object->Transform()->EulerAngles();
  m_MistParticles->object->Transform()->SetEulerAngles({0, angles.y, angles.z});
}
