#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

// Two components for animation events. particlePause freezes particles where they are; pauseParticles only ends their emission.

class particlePause : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particles;  // including child systems
  void pause();                                   // existing particles stand still
  void Declare(engine::Declaration& d) override;
};

class pauseParticles : public engine::Component {
 public:
  std::vector<engine::Ref<engine::ParticleSystem>> particles;  // may contain null
  void PlayParticles();
  void PauseParticles();  // existing particles burn out
  void Declare(engine::Declaration& d) override;
};
