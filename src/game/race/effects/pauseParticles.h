#pragma once
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

// Particles that an animation holds in mid-air, with all below them.
class particlePause : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particles;
  void pause();
  void Declare(engine::Declaration& d) override;
};

// Particles that an animation sets going and ends.
class pauseParticles : public engine::Component {
 public:
  std::vector<engine::Ref<engine::ParticleSystem>> particles;  // may have gaps
  void PlayParticles();
  void PauseParticles();
  void Declare(engine::Declaration& d) override;
};
