#include "toolkit/framework/UIModule.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "toolkit/framework/UIModuleGroup.h"

using namespace engine;

void UIModule::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(moduleGroup);
  d.Field("useSubCanvas", m_UseSubCanvas);
}

void UIModule::AtCreation() {
  if (m_UseSubCanvas && !object->Get<Canvas>()) object->Add<Canvas>();
}
void UIModule::AtDestruction() {
  Close();
  onOpened.RemoveAll();
  onClosed.RemoveAll();
}

void UIModule::Open() {
  isOpen = true;
  OnOpen();
  onOpened();
}
void UIModule::Close() {
  isOpen = false;
  OnClose();
  onClosed();
}
void UIModule::SetGroupAlpha() {
  if (Ref<engine::CanvasGroup> group = CanvasGroup()) group->SetAlpha(alpha);
}

void UIModule::SetVisible(bool visible, Transition transition) {
  if (transition == Transition::Animated && !visible) {  // Close is called at the end of the fade
    transitioning = object->IsActive();
    opening = false;
    return;
  }
  if (transition == Transition::Instant) {
    alpha = visible ? 1.f : 0.f;
    SetGroupAlpha();
  }
  object->SetActive(visible);
  if (transition == Transition::Instant) transitioning = false;
  if (visible) Open();
  else Close();
  if (transition == Transition::Animated) transitioning = alpha < 1;
  opening = visible;
  if (visible && moduleGroup) moduleGroup->ModuleEnabled(this, transition);
}

void UIModule::EachFrame() {
  if (!transitioning) return;
  alpha += Timers::UIDT() * TransitionSpeed * (opening ? 1.f : -1.f);
  if (opening) transitioning = alpha < 1;
  else if (alpha <= 0) {
    transitioning = false;
    Close();
    object->SetActive(false);
  }
  SetGroupAlpha();
}
