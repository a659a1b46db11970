/*
 * Shows a banner for as long as its animation runs. AtCreation hides it, Play shows it and starts
 * the animation, and the animation's end hides it again through OnAnimationComplete.
 */
#include "ui/hud/gauges/HUDTakedownAnimation.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(HUDTakedownAnimation);

void HUDTakedownAnimation::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Container);
  FIELD(m_StyleText);
  CALL(OnAnimationComplete);
}

void HUDTakedownAnimation::AtCreation() {
  object->Get<Animator>()->SetEnabled(false);  // otherwise it would reveal the banner at once
  m_StyleText->object->SetActive(false);
  Hide();
}

void HUDTakedownAnimation::Play() {
  m_Container->object->SetActive(true);
  const Ref<Animator> animator = object->Get<Animator>();
  // AtCreation disabled the animator; after the first Play it stays enabled, as Hide only switches
  // off the container.
  animator->SetEnabled(true);
  animator->Play("Reveal");
}

void HUDTakedownAnimation::Hide() { m_Container->object->SetActive(false); }

}  // namespace UI
