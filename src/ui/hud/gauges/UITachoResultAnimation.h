#pragma once
#include "engine/interface/Graphics.h"
#include "game/race/session/LevelGoalCheck.h"

namespace engine {
class ParticleSystem;
}

namespace UI {

// Announces a good or a perfect launch.
class UITachoResultAnimation : public engine::Component {
 public:
  void Play(TachoResult result);  // the object has to be active
  void ResetParticles();
  void TriggerParticles();  // called by the animation; only a perfect launch has particles
  void AtDisable() override { ResetParticles(); }
  void Declare(engine::Declaration& d) override;

 private:
  TachoResult mCurrentResult = TachoResult::None;
  engine::Ref<engine::TextLabel> m_ResultText;
  engine::Ref<engine::ParticleSystem> m_Particles;
};

}  // namespace UI
