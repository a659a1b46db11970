#pragma once
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"

namespace engine {
class ParticleSystem;
}

namespace UI {

// The sparks at the tip of the bar while the boost burns down.
class HUDBoostBarBurndownParticles : public engine::Component {
 public:
  void SetStrength(float strength);  // 0 to 1
  void Play();
  void Stop();  // sparks in flight burn out
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::ParticleSystem>> mParticles;
  std::vector<float> mParticleEmissionRates;  // particles per second, for each particle system
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;
  engine::Ref<engine::ParticleSystem> m_FlashEmitter;
  engine::Curve m_EmissionCurve = engine::Curve::Constant(1);
};

}  // namespace UI
