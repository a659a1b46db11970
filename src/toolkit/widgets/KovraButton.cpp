#include "toolkit/widgets/KovraButton.h"
#include "core/Timers.h"
#include "core/extensions/SceneExtensions.h"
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
  upAnimDuration = Assets::buttonUpAnimation().duration;
  downAnimDuration = Assets::buttonDownAnimation().duration;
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
  if (globalPressedButtonId != NullButtonId || pointerPressId != NullPointerId) {
    event.eligibleForClick = false;
    return;
  }
  pointerHovered = true;
  pointerDidExit = false;
  pointerPressId = event.id;
  if (replacementButton) return replacementButton->AtPointerDown(event);
  globalPressedButtonId = buttonId;
  fingerPosAtPress = event.pressPosition;
  if (hasTooltip) HideTooltip(/*parent=*/true);
  if (partOfScrollingList) {
    StopRoutines();
    StartRoutine(DeferredPress());
  } else AnimDown();
  if (hasTooltip) ToggleTooltip();
  onPressDown();
}

// Shows no press for a drag of the list, nor for a finger that has already left the button: nothing would end that press, and all
// other buttons would stay blocked.
Routine KovraButton::DeferredPress() {
  constexpr float delay = .05f;        // s
  constexpr float dragThreshold = 15;  // pixels
  co_await RealSeconds(delay);
  if (pointerPressId == NullPointerId) co_return;
  const Vector2 moved = glm::abs(Input::MousePosition() - fingerPosAtPress);
  if (moved.x > dragThreshold || moved.y > dragThreshold) co_return;
  AnimDown();
  globalPressedButtonId = buttonId;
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

// Moves the glow with the picture that it belongs to, but only if necessary, since each move triggers a layout of the canvas.
void KovraButton::FollowTarget() {
  const Ref<Graphic> target = TargetGraphic();
  if (!glowRT || !target) return;
  const Vector3 position = target->rect.Position();
  if (Distance(glowRT->Position(), position) > .01f) glowRT->SetPosition(position);
}

void KovraButton::AtPointerUp(PointerEvent& event) {
  if (!pointerDidExit && event.id != pointerPressId) return;
  pointerDidExit = false;
  pointerPressId = NullPointerId;
  pressedTime = 0;
  if (isTooltipHeld) event.eligibleForClick = false;  // the player only wanted to read the tooltip
  isTooltipHeld = false;
  if (IsInteractable() && !Tween::IsTweening(&rect)) AnimUp();  // otherwise the end of the press animation does it
  if (replacementButton) return replacementButton->AtPointerUp(event);
  if (globalPressedButtonId != buttonId) {
    event.eligibleForClick = false;
    return;
  }
  ForceClearPressedButton();
  if (IsInteractable()) StopRoutines();
}

void KovraButton::AtPointerExit(PointerEvent& event) {
  if (!pointerHovered || event.id != pointerPressId) return;
  pointerHovered = false;
  pointerDidExit = true;
  pointerPressId = NullPointerId;
  event.eligibleForClick = false;
  if (!IsInteractable()) return;
  if (replacementButton) return replacementButton->AtPointerExit(event);
  if ((hasTooltip && tooltip && tooltip->IsVisible()) || globalPressedButtonId != buttonId) return;
  AnimUp();
  pressedTime = 0;
  ForceClearPressedButton();
}

void KovraButton::AtPointerClick(PointerEvent&) {
  if (partOfScrollingList && object->IsActive()) {
    StartRoutine(DeferredClick());
    return;
  }
  ClearRegister();
  Press();
}

static bool CanBeTouched(const SceneObject& object) {
  for (Ref<SceneObject> ancestor = object.Parent(); ancestor; ancestor = ancestor->Parent())
    if (const Ref<CanvasGroup> group = ancestor->Get<CanvasGroup>(); group && !group->BlocksTouches()) return false;
  return true;
}

// Without effect if the button is sliding away meanwhile, because the player has pressed another tab.
Routine KovraButton::DeferredClick() {
  if (IsInteractable()) {
    AnimDown();
    co_await RealSeconds(downAnimDuration + .01f);
  }
  ClearRegister();
  if (CanBeTouched(*object)) Press();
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

void KovraButton::CancelPress() {
  ClearRegister();
  ReleasePressLock();
  pressedTime = 0;
  AnimUp();
}

// ---- feedback

void KovraButton::GlowTo(float strength, float scale, float duration, const Curve* curve) {
  auto ease = [&](Ref<Tween> tween) {
    tween->SetUnscaled();
    if (curve) tween->SetEase(*curve);
    return tween;
  };
  if (glowOnPress && glowMat) {
    Tween::KillAll(glowMat.get());
    Ref<Tween> glowTween = ease(Tween::Float(glowMat.get(), "_Glow", strength, duration));
    if (strength == 0) glowTween->OnComplete(To<&KovraButton::HideGlows>(this));
    if (Ref<Graphic> target = TargetGraphic(); glowRT && target && target->object == object) {
      Tween::KillAll(glowRT);
      ease(Tween::Scale(glowRT, scale, duration));
    }
  }
  const float otherScale = strength > 0 ? .9f : 1;
  if (glowOnPress || strength == 0)
    for (auto& otherRect : {scaleOnGlowRT, scaleOnGlowRT2})
      if (otherRect) ease(Tween::Scale(otherRect, otherScale, duration));
}

void KovraButton::AnimDown() {
  if (glowOnPress) {
    SetupGlowsIfRequired();
    if (glowMat) ShowGlows(true);
    GlowTo(glowValue, pressedScale, downAnimDuration, nullptr);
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
void KovraButton::AtDownEnd() {  // the finger was lifted during the animation
  if (globalPressedButtonId == NullButtonId) AnimUp();
}

void KovraButton::AnimUp() {
  const AnimationDefinition& up = Assets::buttonUpAnimation();
  GlowTo(/*strength=*/0, /*scale=*/1, upAnimDuration, &up.curve);
  Tween::Scale(&rect, 1, up.duration)->SetEase(up.curve)->SetUnscaled();
  if (onAnimationUp) onAnimationUp(this);
}

void KovraButton::AtDisable() {
  ClearRegister();
  if (replacementButton && pointerPressId != NullPointerId) replacementButton->CancelPress();  // it gets no other notification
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
  if (hasTooltip) {
    HideTooltip(/*parent=*/false);
    ResetTooltipPointingToButtonId();
  }
}

void KovraButton::AtDestruction() {
  onAnimationDown = onAnimationUp = nullptr;
  onClick.RemoveAll();
  onPressDown.RemoveAll();
  for (auto& glow : glowGraphics)
    if (glow) glow->object->Destroy();
  glowMat = nullptr;
  if (tooltip && tooltip->object->Parent() == object) tooltip->object->Destroy();
  ClearRegister();
  ResponsiveOrientationTrigger::OnChanged.Remove<&KovraButton::TriggerResponse>(this);
}

// ---- tooltip

void KovraButton::SetupToolTip() {
  if (!tooltip) tooltip = Assets::LoadAndInstantiate<::ToolTip>("widgets/ToolTip");
  if (!tooltip) return;
  tooltip->object->SetParent(object, KeptPose::Local);
  tooltip->object->SetActive(false);
  tooltip->object->Transform()->SetLocalPosition(Vector3(0));
  tooltip->Setup(this, tooltipData);
}
void KovraButton::ShowTooltip() {
  SetupToolTip();
  if (tooltip) tooltip->Show();
}
void KovraButton::HideTooltip(bool parent) {
  if (tooltip) tooltip->Hide(parent);
}
void KovraButton::ResetTooltipPointingToButtonId() {
  if (tooltip) tooltip->pointingToButtonId = 0;
}

void KovraButton::ToggleTooltip() {
  SetupToolTip();
  if (tooltipData.showOnHeld) return;
  const bool wasVisible = _isTooltipVisible;
  _isTooltipVisible = !wasVisible;
  if (wasVisible && tooltipPointingToSameButtonIsActive) {
    tooltipPointingToSameButtonIsActive = false;
    return HideTooltip(/*parent=*/true);
  }
  tooltipPointingToSameButtonIsActive = true;
  if (tooltip) tooltip->ShowWithDelay(.05f);
}

// ---- glow

void KovraButton::ShowGlows(bool isVisible) {
  for (auto& glow : glowGraphics)
    if (glow) glow->SetEnabled(isVisible);
}

void KovraButton::SetupGlowsIfRequired() {
  if (glowMat) return;
  const Ref<Graphic> target = TargetGraphic();
  if (!target) return LogInfo("KovraButton::SetupGlowsIfRequired:No target graphic for Kv Button '" + object->name);
  glowMat = Assets::glowMaterial()->Copy();
  glowMat->SetFloat("_Glow", 0);
  glowGraphicMain = InternalAddGlowGraphic(target, glowContainer);
  if (glowGraphicMain) {
    glowRT = &glowGraphicMain->rect;
    glowRT->SetPivot(target->rect.Pivot());
    glowRT->SetLocalRotation(target->rect.LocalRotation());
  }
  if (otherGlowObject) InternalAddGlowGraphic(otherGlowObject, nullptr);
  for (auto& other : otherGlowObjects)
    if (other && other->object->IsSwitchedOn()) InternalAddGlowGraphic(other, nullptr);
}

Ref<Graphic> KovraButton::AddGlowGraphic(Ref<Graphic> graphic) {
  if (!graphic) return nullptr;
  SetupGlowsIfRequired();
  return InternalAddGlowGraphic(graphic, nullptr);
}

int KovraButton::AddGlowGraphicsFromChildren(Ref<SceneObject> parent, std::vector<Ref<Graphic>>* outputList) {
  const auto found = parent->All<Graphic>(Scope::Descendants);
  if (!found.empty()) SetupGlowsIfRequired();
  for (auto& graphic : found) {
    Ref<Graphic> copy = InternalAddGlowGraphic(graphic, nullptr);
    if (outputList) outputList->push_back(copy);
  }
  return int(found.size());
}

Ref<Graphic> KovraButton::InternalAddGlowGraphic(Ref<Graphic> graphic, Ref<RectTransform> container) {
  if (!graphic) return nullptr;
  if (!container) {
    Ref<SceneObject> parent = graphic->object->Parent();
    Ref<SceneObject> glowObject =
        SceneObject::Create(graphic->object->name + glowSuffix, parent ? parent : Ref<SceneObject>(graphic->object));
    container = &RectOf(*glowObject);
    container->SetPlace(graphic->rect.Place());
  }
  Ref<Graphic> copy = CloneGraphic(*graphic, *container->object);
  if (!copy) return nullptr;
  copy->SetColor({1, 1, 1, 1});
  copy->SetMaterial(glowMat.get());
  copy->SetTouchTarget(false);
  glowGraphics.push_back(copy);
  return copy;
}

Ref<Graphic> KovraButton::CloneGraphic(Graphic& graphic, SceneObject& container) {
  auto* image = dynamic_cast<Image*>(&graphic);
  auto* raw = dynamic_cast<RawImage*>(&graphic);
  if (!image && !raw) return nullptr;
  SceneObjectExtensions::GetOrAddComponent<LayoutElement>(&container)->SetIgnore(true);
  if (image) {
    Ref<Image> copy = SceneObjectExtensions::GetOrAddComponent<Image>(&container);
    copy->CopyLook(*image);
    return copy;
  }
  Ref<RawImage> copy = SceneObjectExtensions::GetOrAddComponent<RawImage>(&container);
  copy->SetTexture(raw->GetTexture());
  return copy;
}

void KovraButton::UpdateOtherObkectGlow() {
  if (!otherGlowObject) return;
  if (Ref<SceneObject> parent = otherGlowObject->object->Parent())
    while (Ref<SceneObject> old = parent->Child(otherGlowObject->object->name + glowSuffix)) old->Destroy();
  AddGlowGraphic(otherGlowObject);
}

void KovraButton::UpdateGlowSize() {
  if (Ref<Graphic> target = TargetGraphic(); target && glowRT) glowRT->SetSize(target->rect.Size());
}

void KovraButton::TriggerResponse(bool) {  // the graphics have moved: the next press creates new glows
  for (auto& glow : std::exchange(glowGraphics, {}))
    if (glow) glow->object->Destroy();
  glowMat = nullptr;
}
