#pragma once
#include "game/race/effects/ColorGradeManager.h"

namespace engine {
class ParticleSystem;
}

// Applies the sky of the current colour scheme to its camera. Also holds the camera's splashes of rain, so that the race finds them
// and can switch them off in tunnels.
class ColorGradeCamera : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> weatherParticles;
  engine::Ref<engine::ParticleSystem> WeatherParticles() const { return weatherParticles; }

  void ApplyCurrentColorGradingScheme();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void AtEnable() override;

 private:
  // Both functions do nothing while the camera is off. AtEnable applies the changes later.
  void OnColorGradeSchemeChanged(ColorGradeManager::Scheme scheme);
  void OnUserSettingsChanged();
  engine::Ref<engine::Camera> camera;
  bool started = false;  // true from the first frame on; before it, the race hasn't chosen its colours yet
};
