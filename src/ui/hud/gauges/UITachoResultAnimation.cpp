/*
 * Shows the text of a launch result and restarts the reveal animation, which later calls
 * TriggerParticles; that uses the result stored by Play.
 */
#include "ui/hud/gauges/UITachoResultAnimation.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/ui/Copy/Game.h"

using namespace engine;

namespace UI {

REGISTER(UITachoResultAnimation);

void UITachoResultAnimation::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_ResultText);
  OPTIONAL(m_Particles);
  CALL(TriggerParticles);
}

void UITachoResultAnimation::Play(TachoResult result) {
  mCurrentResult = result;
  // Every value except Good gets the perfect text, None included, so the caller has to filter.
  const Row<DCopy> text = result == TachoResult::Good ? UICopy::Game_Screen_Good_Launch() : UICopy::Game_Screen_Perfect_Launch();
  if (m_ResultText) m_ResultText->SetText(text->copy());
  // Clears particles left from an earlier launch, so that the new reveal begins without them.
  ResetParticles();
  if (Ref<Animator> animator = object->Get<Animator>()) {
    animator->SetEnabled(true);
    animator->Play("Reveal");
  }
}

void UITachoResultAnimation::TriggerParticles() {
  if (m_Particles && mCurrentResult == TachoResult::Perfect) m_Particles->Play();
}

void UITachoResultAnimation::ResetParticles() {
  if (!m_Particles) return;
  m_Particles->Stop();
  m_Particles->Clear();
}

}  // namespace UI
