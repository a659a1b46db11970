/*
 * Switches a panel on and off, at once or by moving `alpha` a step each frame, and copies that
 * opacity to the CanvasGroup if there is one. SetVisible picks one of four paths; each sets
 * `fade`, which EachFrame then acts on. Opening is reported when a fade in starts, closing when a
 * fade out ends.
 */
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
  // Comes before RemoveAll, so that listeners still hear of the closing.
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
  if (transition == Transition::Instant) {
    if (visible) ShowAtOnce();
    else HideAtOnce();
  } else if (visible) FadeIn();
  else FadeOut();
  // Hiding doesn't get past this check, so the group can call SetVisible(false) on the others
  // without being called back.
  if (visible && moduleGroup) moduleGroup->ModuleEnabled(this, transition);  // hides the other modules
}

void UIModule::ShowAtOnce() {
  alpha = 1;
  SetGroupAlpha();
  object->SetActive(true);
  fade = Fade::None;
  Open();
}
void UIModule::HideAtOnce() {
  alpha = 0;
  SetGroupAlpha();
  object->SetActive(false);
  fade = Fade::None;
  Close();
}
void UIModule::FadeIn() {
  object->SetActive(true);
  Open();
  fade = alpha < 1 ? Fade::In : Fade::None;
}
// EachFrame fades the module out and then closes it. It isn't called while a parent is switched off.
void UIModule::FadeOut() {
  const bool isHiddenByParent = object->IsSwitchedOn() && !object->IsActive();
  if (isHiddenByParent) return HideAtOnce();
  fade = object->IsActive() ? Fade::Out : Fade::None;
}

void UIModule::EachFrame() {
  if (fade == Fade::None) return;
  // At 10 per second, a frame of 0.02 s changes alpha by 0.2, and a full fade takes 0.1 s.
  const float step = Timers::UIDT() * TransitionSpeed;
  alpha += fade == Fade::In ? step : -step;
  if (fade == Fade::In && alpha >= 1) fade = Fade::None;
  if (fade == Fade::Out && alpha <= 0) {
    fade = Fade::None;
    Close();
    object->SetActive(false);
  }
  SetGroupAlpha();
}
