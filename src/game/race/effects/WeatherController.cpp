#include "game/race/effects/WeatherController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"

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

void WeatherController::Emit(bool emit) {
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

float WeatherController::SpeedShare() const { return engine::Clamp01(speed / m_MaxSpeed); }

void WeatherController::MeasureSpeed() {
  const Vector3 place = camera->object->Transform()->Position(), way(place.x - lastPosition.x, 0, place.z - lastPosition.z);
  const float seconds = engine::Clock::delta, now = seconds > 0 ? engine::Magnitude(way) / seconds : 0;
  speed = engine::Lerp(speed, now, seconds * 4);
  speedShare = SpeedShare();
  lastPosition = place;
}

void WeatherController::TurnNewParticles() {
  for (auto& particles : m_ScreenParticles) {
    if (!particles) continue;
    for (engine::Particle& one : particles->Particles()) {
      if (one.startLifetime - one.remainingLifetime > 2 * engine::Clock::delta) continue;
      one.rotation = -speedShare * engine::SignedAngle(-engine::Vector3Up, one.position, engine::Vector3Forward);
      one.velocity = engine::Euler(0, 0, -one.rotation) * (-engine::Vector3Up * engine::Magnitude(one.velocity));
    }
  }
}
