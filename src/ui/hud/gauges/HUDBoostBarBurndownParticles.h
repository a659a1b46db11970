#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

namespace UI {

// The sparks at the tip of the bar while the boost burns down.
class HUDBoostBarBurndownParticles : public engine::Component {
 public:
  void SetStrength(float strength);  // share of the boost that is left; the less, the fewer sparks
  void Play();
  void Stop();  // sparks in flight burn out
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  float mEmissionRate = 0;  // sparks per second at full strength
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;
  engine::Ref<engine::ParticleSystem> m_FlashEmitter;          // flashes once when the boost begins
  engine::Curve m_EmissionCurve = engine::Curve::Constant(1);  // factor for the emission rates, by strength
};

}  // namespace UI
