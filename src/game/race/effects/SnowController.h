#pragma once
#include "core/Ranges.h"
#include "game/race/effects/WeatherController.h"

// Snow: falling flakes, drifting mist, and flakes directly in front of the lens.
class SnowController : public WeatherController {
 public:
  engine::Ref<engine::ParticleSystem> m_SnowParticles;
  engine::Ref<engine::ParticleSystem> m_MistParticles;
  FloatRange m_SnowFlakeHeights{6, 3};  // height in m above the camera at which flakes begin, at rest and at full speed

  // Starts or stops the snowfall, which stops under a roof, for example. Stopping also removes the flakes in the air, except for
  // those in front of the lens.
  void SetEmittersActive(bool active);

  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AfterFrame() override;

 private:
  void Show(bool show);
  void UpdateMist();
  template <class F> void EachEmitter(F call) {  // except for the flakes in front of the lens
    for (auto& emitter : {m_SnowParticles, m_MistParticles})
      if (emitter) call(*emitter);
  }
};
