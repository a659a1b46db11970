#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

// Freezes particles, including child systems, when an animation calls pause. Unlike pauseParticles, it also stops existing
// particles.
class particlePause : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particles;
  void pause();  // existing particles stand still
  void Declare(engine::Declaration& d) override;
};

// Starts and stops the emission of particles when an animation calls it. Unlike with particlePause, existing particles burn out.
class pauseParticles : public engine::Component {
 public:
  std::vector<engine::Ref<engine::ParticleSystem>> particles;  // may contain null
  void PlayParticles();
  void PauseParticles();  // existing particles burn out
  void Declare(engine::Declaration& d) override;
};
