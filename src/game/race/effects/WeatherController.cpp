#include "game/race/effects/WeatherController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/window/Screen.h"
#include "game/boot/QualityEnabled.h"

using engine::Ref, engine::Vector3;

void WeatherController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_MaxSpeed);
  FIELD(m_ScreenParticles);
}

void WeatherController::UpdateScreenParticleEmitterSizes() {
  const float aspect = float(engine::Screen::Width()) / float(engine::Screen::Height());
  const float distance = 1 / std::tan(camera->fieldOfView / 2 * engine::Deg2Rad);  // m at which half the picture's height is 1 m
  for (auto& particles : m_ScreenParticles) {
    if (!particles) continue;
    particles->settings.shapeScale = {aspect * 2, 2, 1};
    particles->object->Transform()->SetLocalPosition({0, 0, distance});
  }
}

void WeatherController::SetEmitting(bool emit) {
  for (auto& particles : m_ScreenParticles)
    if (particles) {
      if (emit) particles->Play();
      else particles->Stop();
    }
}
void WeatherController::ShowScreenParticles(bool show) {
  for (auto& particles : m_ScreenParticles) {
    if (!particles) continue;
    particles->object->SetActive(show);
    if (Ref<Kovra::QualityEnabled> quality = particles->object->Get<Kovra::QualityEnabled>(); show && quality)
      quality->SetActiveFromQualityImmediately();
  }
}

// ---- speed

float WeatherController::SpeedFraction() const { return engine::Clamp01(speed / m_MaxSpeed); }

void WeatherController::MeasureSpeed() {
  constexpr float easeRate = 4;  // share of the change per second
  const Vector3 position = camera->object->Transform()->Position();
  const Vector3 movement(position.x - lastPosition.x, 0, position.z - lastPosition.z);
  const float deltaTime = engine::Clock::delta;
  const float currentSpeed = deltaTime > 0 ? engine::Magnitude(movement) / deltaTime : 0;
  speed = engine::Lerp(speed, currentSpeed, deltaTime * easeRate);
  speedFraction = SpeedFraction();
  lastPosition = position;
}

void WeatherController::RotateNewParticles() {
  for (auto& particles : m_ScreenParticles) {
    if (!particles) continue;
    for (engine::Particle& particle : particles->Particles()) {
      const float age = particle.startLifetime - particle.remainingLifetime;
      const bool isNew = age <= 2 * engine::Clock::delta;
      if (!isNew) continue;
      particle.rotation = -speedFraction * engine::SignedAngle(-engine::Vector3Up, particle.position, engine::Vector3Forward);
      particle.velocity = engine::Euler(0, 0, -particle.rotation) * (-engine::Vector3Up * engine::Magnitude(particle.velocity));
    }
  }
}
