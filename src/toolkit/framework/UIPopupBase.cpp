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

// SetShielded(true) blocks all buttons of the popup without changing their look. While the popup opens, touches may be meant for
// the screen behind it. While it closes, a second tap could buy what the player has just declined.
void UIPopupBase::SetShielded(bool to) {
  if (shield) shield->Destroy();
  if (!to) return;
  shield = SceneObject::Create("Shield", object);
  RectOf(*shield).Stretch();
  shield->Add<Image>()->SetColor({0, 0, 0, 0});
}

void UIPopupBase::AtFirstFrame() {
  const Ref<CanvasGroup> wrapper = object->Parent() ? object->Parent()->Get<CanvasGroup>() : nullptr;
  if (wrapper) wrapper->SetAlpha(1);  // the manager has hidden it until now
  if (isClosing) return;              // ClosePopup was called before the first frame, since there was nothing to show
  isOpening = true;
  SetShielded(!TakesTouchesWhileMoving());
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
  SetShielded(!TakesTouchesWhileMoving());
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

// The backdrop covers the whole screen, or only the panel of the popup below: see CoverPopupBelow.
void UIPopupBase::AdjustBackground() {
  if (!bg) return;
  const Ref<UIPopupManager> manager = UIPopupManager::InstanceOrDefault();
  const size_t openCount = manager ? manager->ActivePopups().size() : 0;
  if (openCount < 2) return CoverScreen();
  if (const Ref<UIPopupBase> below = manager->ActivePopups()[openCount - 2]) CoverPopupBelow(*below);
}

// If the popup below has a fixed size and is taller than this panel, places the backdrop over its panel. Popups that fill the
// screen have no fixed size (their SizeDelta is 0), so the backdrop stays as it is.
void UIPopupBase::CoverPopupBelow(UIPopupBase& below) {
  if (!panel || !below.panel) return;
  const bool isBelowTaller = below.RectTransform()->SizeDelta().y > panel->SizeDelta().y;
  if (!isBelowTaller) return;
  if (!hasAdjustedBG) bgOriginalSizeDelta = bg->rect.SizeDelta();
  hasAdjustedBG = true;
  bg->rect.SetPlace(below.panel->Place());
}

void UIPopupBase::CoverScreen() {
  if (!hasAdjustedBG && !autoFullscreenBg) return;
  hasAdjustedBG = false;
  const Vector2 fullscreenSizeDelta(600);  // 300 units beyond each edge of the screen
  Placement place = Placement::Fill();
  place.size = autoFullscreenBg ? fullscreenSizeDelta : bgOriginalSizeDelta;
  bg->rect.SetPlace(place);
}
