#include "toolkit/framework/UIPopupBase.h"
#include "engine/core/Declaration.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

void UIPopupBase::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(panel);
  OPTIONAL(bg);
  FIELD(autoFullscreenBg);
  d.Field("modal", m_Modal);
  FIELD(allowModalClickToClose);
  FIELD(animateInOnStart);
}

void UIPopupBase::AtCreation() {
  canvas = object->Get<engine::Canvas>();
  if (!canvas) {
    canvas = object->Add<engine::Canvas>();
    if (!object->Get<CanvasGroup>()) object->Add<CanvasGroup>();
  }
  canvasGroup = object->Get<CanvasGroup>();
}

void UIPopupBase::AtDestruction() {
  Destroyed(this);
  Destroyed.RemoveAll();
  onClosedCallback = nullptr;  // breaks a reference cycle: the callback may reference the popup
  onCheckCanClose = nullptr;
}

void UIPopupBase::OnInitialise(ClosedCallback closeCallback) {
  onClosedCallback = std::move(closeCallback);
  isOpening = isClosing = false;
  if (object->IsSwitchedOn()) Data_Audio::sounds().UIPopupOpen()->Play();  // no sound for popups created in advance
}

void UIPopupBase::EnableInput(bool to) {
  if (canvasGroup) canvasGroup->SetInteractable(to);
}

// Blocks all buttons without changing their look. While the popup opens, touches may be meant for what it now covers; once it
// closes, a player who has declined must not buy by a second tap.
void UIPopupBase::SetShielded(bool to) {
  if (shield) shield->Destroy();
  if (!to) return;
  shield = SceneObject::Create("Shield", object);
  RectOf(*shield).Stretch();
  shield->Add<Image>()->SetColor({0, 0, 0, 0});
}

void UIPopupBase::AtFirstFrame() {
  const Ref<CanvasGroup> wrapper = object->Parent() ? object->Parent()->Get<CanvasGroup>() : nullptr;
  if (wrapper) wrapper->SetAlpha(1);
  if (isClosing) return;  // already closed, since it had nothing to show
  isOpening = true;
  SetShielded(!LetsTouchesThrough());
  constexpr float openingDuration = .25f;  // s
  Tween::Delay(openingDuration, To<&UIPopupBase::EndOpening>(this))->SetUnscaled();
  AdjustBackground();
  if (animateInOnStart) AnimateIn();
}

// ---- opening and closing

void UIPopupBase::AnimateIn() {
  if (UIScreenManager::Transitioning() || !panel) return;
  Kill(panelTween);
  Kill(bgTween);
  const AnimationDefinition &open = Assets::popupOpenAnimation(), &fade = Assets::popupBgFadeAnimation();
  panelTween = Tween::Scale(panel, .5f, open.duration)
                   ->SetEase(open.curve)
                   ->From()
                   ->SetUnscaled()
                   ->OnComplete(To<&UIPopupBase::AtPanelOpen>(this));
  if (bg) bgTween = Tween::Fade(bg, 0, fade.duration)->SetEase(fade.curve)->From()->SetUnscaled();
}

void UIPopupBase::ClosePopup() {
  if (isOpening || isClosing || (onCheckCanClose && !onCheckCanClose(this))) return;
  isClosing = true;
  SetShielded(!LetsTouchesThrough());
  AnimateOut();
}

void UIPopupBase::EndOpening() {
  isOpening = false;
  SetShielded(false);
}
void UIPopupBase::StayOpen() {
  isClosing = false;
  SetShielded(false);
}

void UIPopupBase::AnimateOut() {
  if (UIScreenManager::Transitioning() || !panel) return OnPopupClosed();
  Kill(panelTween);
  Kill(bgTween);
  const AnimationDefinition &close = Assets::popupCloseAnimation(), &fade = Assets::popupBgFadeAnimation();
  panelTween = Tween::Scale(panel, .8f, close.duration)
                   ->SetEase(close.curve)
                   ->SetUnscaled()
                   ->OnComplete(To<&UIPopupBase::OnPopupClosed>(this));
  if (bg) bgTween = Tween::Fade(bg, 0, fade.duration)->SetEase(fade.curve)->SetUnscaled();
}

void UIPopupBase::OnPopupClosed() {
  if (Ref<UIPopupManager> manager = UIPopupManager::Instance()) manager->OnPopupClosed(this);
  isClosing = false;
}

// ---- backdrop

void UIPopupBase::AdjustBackground() {
  if (!bg) return;
  engine::RectTransform& backdrop = bg->rect;
  Ref<UIPopupManager> manager = UIPopupManager::InstanceOrDefault();
  const size_t openCount = manager ? manager->ActivePopups().size() : 0;
  if (openCount > 1) {  // covers the panel of the popup below, if that is the higher one
    Ref<UIPopupBase> below = manager->ActivePopups()[openCount - 2];
    if (!panel || !below || !below->panel || below->RectTransform()->SizeDelta().y <= panel->SizeDelta().y) return;
    if (!hasAdjustedBG) bgOriginalSizeDelta = backdrop.SizeDelta();
    hasAdjustedBG = true;
    backdrop.SetPlace(below->panel->Place());
  } else if (hasAdjustedBG || autoFullscreenBg) {
    hasAdjustedBG = false;
    const Vector2 fullscreenSizeDelta(600);  // extends 300 units beyond the popup on each side
    backdrop.SetPlace({{0, 0}, {1, 1}, {.5f, .5f}, {0, 0}, autoFullscreenBg ? fullscreenSizeDelta : bgOriginalSizeDelta});
  }
}
