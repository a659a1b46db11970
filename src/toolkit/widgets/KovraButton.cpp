#include "toolkit/widgets/KovraButton.h"
#include "core/Timers.h"
#include "engine/animation/Animator.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(KovraButton);

Static<int> KovraButton::globalPressedButtonId{NullButtonId}, KovraButton::buttonNextId{0};
Static<Ref<::ToolTip>> KovraButton::tooltip;

void KovraButton::Declare(Declaration& d) {
  Button::Declare(d);
  FIELD(glowOnPress);
  OPTIONAL(glowContainer);
  OPTIONAL(otherGlowObject);
  FIELD(otherGlowObjects);
  FIELD(scaleOnPress);
  OPTIONAL(scaleOnGlowRT);
  OPTIONAL(scaleOnGlowRT2);
  FIELD(partOfScrollingList);
  FIELD(glowValue);
  FIELD(pressedScale);
  FIELD(clickSound);
  FIELD(returnKey);
  FIELD(hasTooltip);
  FIELD(tooltipData);
  FIELD(onPressDown);
  CALL(OnRevealComplete);
}

void KovraButton::AtCreation() {
  buttonId = buttonNextId;
  buttonNextId += 1;
  ResponsiveOrientationTrigger::OnChanged.Add<&KovraButton::TriggerResponse>(this);
}

void KovraButton::AtEnable() {
  Button::AtEnable();
  PlayIdle();
}
void KovraButton::AtFocus(bool focused) {
  if (!focused) {
    ForceClearPressedButton();
    StopRoutines();
  }
  PlayIdle();
}

// ---- animator

void KovraButton::PlayIdle() {
  Ref<Animator> animator = object->Get<Animator>();
  if (!animator || !animator->HasState("Idle")) return;
  animator->Play("Idle");
  animator->Update(0);
}
void KovraButton::PlayRevealAnimation() {
  Ref<Animator> animator = object->Get<Animator>();
  if (!animator) {
    animator = object->Add<Animator>();
    animator->SetController("button");
  }
  animator->SetUnscaled(true);
  animator->SetEnabled(true);
  animator->Play("Reveal");
  animator->Update(0);
}
void KovraButton::OnRevealComplete() {
  if (Ref<Animator> animator = object->Get<Animator>()) animator->SetEnabled(false);
}

// ---- pointer

void KovraButton::AtPointerDown(PointerEvent& event) {
  if (!IsInteractable()) return;
  const bool isAnyButtonPressed = globalPressedButtonId != NullButtonId;
  const bool isHeldByOtherFinger = pointerPressId != NullPointerId;
  if (isAnyButtonPressed || isHeldByOtherFinger) {
    event.eligibleForClick = false;
    return;
  }

  pointerHovered = true;
  pointerDidExit = false;
  pointerPressId = event.id;
  if (replacementButton) return replacementButton->AtPointerDown(event);  // the other button also sets the global lock

  globalPressedButtonId = buttonId;
  fingerPosAtPress = event.pressPosition;
  if (hasTooltip && tooltip) tooltip->Hide();
  if (partOfScrollingList) {
    StopRoutines();
    StartRoutine(DeferredPress());
  } else AnimDown();
  if (hasTooltip) ToggleTooltip();
  onPressDown();
}

// Shows the press after a short delay, unless the player drags the list or the finger has already left the button: nothing would
// end that press, and all other buttons would stay blocked.
Routine KovraButton::DeferredPress() {
  constexpr float delay = .05f;        // s
  constexpr float dragThreshold = 15;  // pixels
  co_await RealSeconds(delay);
  if (pointerPressId == NullPointerId) co_return;
  const Vector2 moved = glm::abs(Input::MousePosition() - fingerPosAtPress);
  if (moved.x > dragThreshold || moved.y > dragThreshold) co_return;
  AnimDown();
  globalPressedButtonId = buttonId;  // set again, since ForceClearPressedButton may have been called meanwhile
}

void KovraButton::EachFrame() {
  if (globalPressedButtonId == buttonId) UpdateHold();
  FollowTarget();
}

void KovraButton::UpdateHold() {
  constexpr float holdTime = .5f;  // s
  pressedTime += Timers::UIDT();
  if (pressedTime <= holdTime) return;
  if (hasTooltip && tooltip && !tooltip->IsVisible() && tooltipData.showOnHeld) {
    ShowTooltip();
    isTooltipHeld = true;
  }
  OnHold();
}

void KovraButton::AtPointerUp(PointerEvent& event) {
  const bool isOtherFinger = !pointerDidExit && event.id != pointerPressId;
  if (isOtherFinger) return;
  pointerDidExit = false;
  pointerPressId = NullPointerId;
  pressedTime = 0;

  if (isTooltipHeld) event.eligibleForClick = false;  // the player only wanted to read the tooltip
  isTooltipHeld = false;
  const bool isAnimating = Tween::IsTweening(&rect);  // AtDownEnd will call AnimUp, or the button is growing already
  if (IsInteractable() && !isAnimating) AnimUp();

  if (replacementButton) return replacementButton->AtPointerUp(event);
  if (globalPressedButtonId != buttonId) {  // ForceClearPressedButton was called meanwhile, so this press no longer counts
    event.eligibleForClick = false;
    return;
  }
  ForceClearPressedButton();
  if (IsInteractable()) StopRoutines();  // ends a press that DeferredPress hasn't shown yet
}

void KovraButton::AtPointerExit(PointerEvent& event) {
  if (!pointerHovered || event.id != pointerPressId) return;
  pointerHovered = false;
  pointerDidExit = true;
  pointerPressId = NullPointerId;
  event.eligibleForClick = false;
  if (!IsInteractable()) return;
  if (replacementButton) return replacementButton->AtPointerExit(event);
  const bool isTooltipShown = hasTooltip && tooltip && tooltip->IsVisible();
  if (isTooltipShown) return;  // the press lasts until the finger is lifted, so that the player can read on
  if (globalPressedButtonId != buttonId) return;
  AnimUp();
  pressedTime = 0;
  ForceClearPressedButton();
}

void KovraButton::AtPointerClick(PointerEvent&) {
  if (partOfScrollingList && object->IsActive()) {
    StartRoutine(DeferredClick());
    return;
  }
  PressAndUnblock();
}
void KovraButton::PressAndUnblock() {
  UnblockOtherButtons();
  Press();
}

// Returns true unless one of the groups around the object ignores touches.
static bool CanBeTouched(SceneObject& object) {
  return std::ranges::none_of(
      object.All<CanvasGroup>(Scope::Ancestors), [](auto& group) { return group->IsEnabled() && !group->BlocksTouches(); });
}

// Clicks the button once its animation has ended, unless its panel ignores touches by then, for example because the player has
// changed the tab.
Routine KovraButton::DeferredClick() {
  constexpr float reserve = .01f;  // s, so that the animation has surely ended
  if (IsInteractable()) {
    AnimDown();
    co_await RealSeconds(Assets::buttonDownAnimation().duration + reserve);
  }
  if (CanBeTouched(*object)) PressAndUnblock();
  else UnblockOtherButtons();
}

void KovraButton::ProcessAudio() {
  auto& s = Data_Audio::sounds();
  switch (clickSound) {
    case AudioClickType::None: break;
    case AudioClickType::SmallClick: s.UISmallClick()->Play(); break;
    case AudioClickType::MediumClick: s.UIMidClick()->Play(); break;
    case AudioClickType::OpenShop: s.UIOpenShopPanel()->Play(); break;
    case AudioClickType::SilverClick: s.UIGarageSilverClick()->Play(); break;
    case AudioClickType::GoldClick: s.UIGarageGoldClick()->Play(); break;
  }
}

void KovraButton::UnblockOtherButtons() {
  if (globalPressedButtonId == buttonId) ForceClearPressedButton();
}
void KovraButton::CancelPress() {
  UnblockOtherButtons();
  ReleasePressLock();
  pressedTime = 0;
  AnimUp();
}

// ---- animations of a press

void KovraButton::AnimDown() {
  if (glowOnPress) {
    SetupGlowsIfRequired();
    if (glowMat) ShowGlows(true);
    AnimateGlow(Glow::On);
  }
  if (scaleOnPress) {
    const AnimationDefinition& down = Assets::buttonDownAnimation();
    Tween::KillAll(&rect);
    Tween::Scale(&rect, pressedScale, down.duration)
        ->SetEase(down.curve)
        ->SetUnscaled()
        ->OnComplete(To<&KovraButton::AtDownEnd>(this));
  }
  if (onAnimationDown) onAnimationDown(this);
}
void KovraButton::AtDownEnd() {
  const bool isReleased = globalPressedButtonId == NullButtonId;
  if (isReleased) AnimUp();
}

void KovraButton::AnimUp() {
  const AnimationDefinition& up = Assets::buttonUpAnimation();
  AnimateGlow(Glow::Off);
  Tween::Scale(&rect, 1, up.duration)->SetEase(up.curve)->SetUnscaled();
  if (onAnimationUp) onAnimationUp(this);
}

void KovraButton::AtDisable() {
  UnblockOtherButtons();
  // Tells the replacement button that the press has ended, since it gets no other event about this.
  if (replacementButton && pointerPressId != NullPointerId) replacementButton->CancelPress();
  pointerHovered = pointerDidExit = false;
  pointerPressId = NullPointerId;
  pressedTime = 0;
  Tween::KillAll(&rect);
  if (glowOnPress) {
    ShowGlows(false);
    if (glowRT) glowRT->SetLocalScale(1);
  }
  rect.SetLocalScale(1);
  for (auto& otherRect : {scaleOnGlowRT, scaleOnGlowRT2})
    if (otherRect) {
      Tween::KillAll(otherRect);
      otherRect->SetLocalScale(1);
    }
  if (tooltip && tooltip->Button() == this) HideTooltip();  // the tooltip may belong to another button by now
}

void KovraButton::AtDestruction() {
  // Callbacks can refer to this button, and so keep it in memory.
  onAnimationDown = onAnimationUp = nullptr;
  onClick.RemoveAll();
  onPressDown.RemoveAll();
  for (auto& glow : glowGraphics)
    if (glow) glow->object->Destroy();
  glowMat = nullptr;
  if (tooltip && tooltip->object->Parent() == object) tooltip->object->Destroy();
  UnblockOtherButtons();
}

// ---- tooltip

void KovraButton::SetupToolTip() {
  if (!tooltip) tooltip = Assets::LoadAndInstantiate<::ToolTip>("widgets/ToolTip");
  if (tooltip) tooltip->Setup(this, tooltipData);
}
void KovraButton::ShowTooltip() {
  SetupToolTip();
  if (tooltip) tooltip->Show();
}
void KovraButton::HideTooltip() {
  if (tooltip) tooltip->Hide();
}
void KovraButton::ResetTooltipPointingToButtonId() {
  if (tooltip) tooltip->pointingToButtonId = 0;
}

// A tap shows the tooltip. The next tap only resets _isTooltipVisible, since AtPointerDown has already hidden the tooltip.
void KovraButton::ToggleTooltip() {
  SetupToolTip();
  if (tooltipData.showOnHeld) return;  // UpdateHold will show the tooltip that is prepared now
  _isTooltipVisible = !_isTooltipVisible;
  if (tooltip && _isTooltipVisible) tooltip->ShowWithDelay(.05f);
}
