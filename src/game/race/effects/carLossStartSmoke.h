#pragma once
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

// The spent tyres of a car that has lost: they smoke from when its animation says "StartSmoke".
class carLossStartSmoke : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> wheelSmokeLeft, wheelSmokeRight;
  void StartSmoke();
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
};
