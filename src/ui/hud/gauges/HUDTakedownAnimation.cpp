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
  object->Get<Animator>()->SetEnabled(false);
  m_Container->object->SetActive(false);
}

void HUDTakedownAnimation::Play(const TakedownEvent&) {
  m_Container->object->SetActive(true);
  m_StyleText->object->SetActive(false);
  object->Get<Animator>()->SetEnabled(true);
  object->Get<Animator>()->Play("Reveal");
}

void HUDTakedownAnimation::OnAnimationComplete() { m_Container->object->SetActive(false); }

}  // namespace UI
