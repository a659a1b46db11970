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

// The emitters are planes of 2 m height, at the distance from the camera at which such a plane just fills the picture.
void WeatherController::UpdateScreenParticleEmitterSizes() {
  const float aspect = float(engine::Screen::Width()) / float(engine::Screen::Height());
  const float distance = 1 / std::tan(camera->fieldOfView / 2 * engine::Deg2Rad);  // m
  EachScreenEmitter([&](engine::ParticleSystem& particles) {
    particles.settings.shapeScale = {aspect * 2, 2, 1};
    particles.object->Transform()->SetLocalPosition({0, 0, distance});
  });
}

void WeatherController::SetEmitting(bool emit) {
  EachScreenEmitter([emit](engine::ParticleSystem& particles) {
    if (emit) particles.Play();
    else particles.Stop();
  });
}

void WeatherController::ShowScreenParticles(bool show) {
  EachScreenEmitter([show](engine::ParticleSystem& particles) {
    particles.object->SetActive(show);
    const Ref<Kovra::QualityEnabled> quality = particles.object->Get<Kovra::QualityEnabled>();
    if (show && quality) quality->SetActiveFromQualityImmediately();  // at low quality, switches the object off again
  });
}

// ---- speed

float WeatherController::ComputeSpeedFraction() const { return engine::Clamp01(speed / m_MaxSpeed); }

void WeatherController::MeasureSpeed() {
  constexpr float easeRate = 4;  // share per second by which the eased speed approaches the current one
  const Vector3 position = camera->object->Transform()->Position();
  const Vector3 movement(position.x - lastPosition.x, 0, position.z - lastPosition.z);
  const float deltaTime = engine::Clock::delta;
  const float currentSpeed = deltaTime > 0 ? engine::Magnitude(movement) / deltaTime : 0;
  speed = engine::Lerp(speed, currentSpeed, deltaTime * easeRate);
  speedFraction = ComputeSpeedFraction();
  lastPosition = position;
}

// On the screen, drops fall straight down at rest, and away from the centre at full speed. The picture of each drop and its
// movement turn by the same angle.
void WeatherController::RotateNewParticles() {
  EachScreenEmitter([this](engine::ParticleSystem& particles) {
    for (engine::Particle& particle : particles.Particles()) {
      const float age = particle.startLifetime - particle.remainingLifetime;
      const bool isNew = age <= 2 * engine::Clock::delta;  // 2: the last frame may have been longer
      if (!isNew) continue;
      const Vector3 down = -engine::Vector3Up;
      const float angleFromCenter = engine::SignedAngle(down, particle.position, engine::Vector3Forward);
      particle.rotation = -speedFraction * angleFromCenter;
      particle.velocity = engine::Euler(0, 0, -particle.rotation) * (down * engine::Magnitude(particle.velocity));
    }
  });
}
