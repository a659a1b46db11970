#pragma once
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

// Smoke from the worn tyres of the player's car in the scene after a defeat, started by the animation event "StartSmoke".
class carLossStartSmoke : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> wheelSmokeLeft;
  engine::Ref<engine::ParticleSystem> wheelSmokeRight;
  void StartSmoke();
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
