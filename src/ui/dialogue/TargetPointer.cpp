#include "ui/dialogue/TargetPointer.h"
#include "engine/core/Register.h"
#include "ui/dialogue/BoxIn.h"

using namespace engine;
using Kovra::DeviceScreen;

namespace UI::Popups {

REGISTER(TargetPointer);

void TargetPointer::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(hand);
  FIELD(finger);
  FIELD(ring);
  FIELD(invisibleButton);
  FIELD(fingerBounce);
  FIELD(ringFlash);
  CALL(OnPress);
}

void TargetPointer::AtCreation() { DeviceScreen::ScreenOrientationChanged.Add<&TargetPointer::BeforeRotation>(this); }

void TargetPointer::Lift(const TutorialPopupSettings& newSettings) {
  Release();
  settings = newSettings;
  target = settings.TutorialTarget;
  if (!target) return;
  LiftTarget();
  CoverButton();
  if (settings.ShowPointer) ShowHand();
}

void TargetPointer::ReplaceTarget(Ref<RectTransform> newTarget) {
  TutorialPopupSettings newSettings = settings;
  newSettings.TutorialTarget = newTarget;
  newSettings.PointerTarget = nullptr;
  newSettings.PointerDelay = 0;
  Lift(newSettings);
}

void TargetPointer::AfterFrame() {
  if (mustLiftAgain) {
    settings.PointerDelay = 0;
    Lift(settings);
  }
  if (!isLifted || !target || !placeholder) return;
  FollowPlaceholder();
  if (hand->object->IsActive()) AimHand();
}

// ---- lifting

// Lets the placeholder take as much space in a layout as the target did.
static void CopyLayout(const RectTransform& from, SceneObject& to) {
  const Ref<LayoutElement> targetLayout = from.object->Get<LayoutElement>();
  const Ref<LayoutElement> layout = to.Add<LayoutElement>();
  const bool hasFixedSize = targetLayout && targetLayout->Size().x >= 0;  // below 0: the layout uses the measured size
  layout->SetSize(hasFixedSize ? targetLayout->Size() : from.Size());
  if (!targetLayout) return;
  layout->SetGrow(targetLayout->Grow());
  layout->SetMinimum(targetLayout->Minimum());
  layout->SetIgnore(targetLayout->IsIgnored());
}

// Creates an invisible object at the target's place in its screen.
static Ref<RectTransform> CreatePlaceholder(const RectTransform& target) {
  Ref<SceneObject> placeholder = SceneObject::Create("Replacement", target.object->Parent());
  placeholder->SetSiblingIndex(target.object->SiblingIndex());
  RectOf(*placeholder).SetPlace(target.Place());
  CopyLayout(target, *placeholder);
  return RectOf(placeholder);
}

void TargetPointer::LiftTarget() {
  placeholder = CreatePlaceholder(*target);
  originalPlacement = target->Place();

  const Vector2 size = target->Size();
  target->object->SetParent(object);
  target->object->SetSiblingIndex(hand->object->SiblingIndex());  // below the hand
  target->SetAnchorMin({.5f, .5f});
  target->SetAnchorMax({.5f, .5f});
  target->SetSize(size);
  isLifted = true;
}

void TargetPointer::CoverButton() {
  targetButton = target->object->Get<Button>(Scope::Descendants);
  invisibleButton->object->SetActive(bool(targetButton));
  if (!targetButton) return;
  const Ref<KovraButton> kovraButton = targetButton.As<KovraButton>();
  invisibleButton->object->SetParent(targetButton->object, KeptPose::Local);
  invisibleButton->rect.Stretch();
  invisibleButton->SetReplacementButton(kovraButton);
  invisibleButton->SetInteractable(settings.ButtonEnabled);

  // A finger that still presses one of the buttons would block the next press.
  invisibleButton->ReleasePressLock();
  if (kovraButton) kovraButton->ReleasePressLock();
}

static void MoveIfNeeded(RectTransform& rect, Vector3 to) {
  constexpr float tolerance = .01f;  // pixels
  if (Distance(rect.Position(), to) > tolerance) rect.SetPosition(to);
}

// Keeps the lifted element above its placeholder, since the screen behind may rotate or scroll.
void TargetPointer::FollowPlaceholder() {
  MoveIfNeeded(*target, placeholder->Position());
  if (target->Size() != placeholder->Size()) target->SetSize(placeholder->Size());
}

// ---- releasing

void TargetPointer::ReleaseAndClick() {
  const Ref<Button> button = placeholder ? targetButton : nullptr;  // without a placeholder, the screen has been destroyed
  Release();
  if (button) button->Click();
}

void TargetPointer::Release() {
  mustLiftAgain = false;
  if (!isLifted) return;
  isLifted = false;
  Kill(tapSequence);
  hand->object->SetActive(false);
  invisibleButton->object->SetParent(object, KeptPose::Local);
  invisibleButton->object->SetActive(false);
  targetButton = nullptr;
  ReturnTarget();
}

// Returns the target to its screen. If that has been destroyed, destroys the target, too.
void TargetPointer::ReturnTarget() {
  const Ref<RectTransform> liftedTarget = std::exchange(target, nullptr);
  const Ref<RectTransform> oldPlaceholder = std::exchange(placeholder, nullptr);
  if (!oldPlaceholder) {
    if (liftedTarget) liftedTarget->object->Destroy();
    return;
  }
  if (liftedTarget) {
    liftedTarget->object->SetParent(oldPlaceholder->object->Parent(), KeptPose::Local);
    liftedTarget->object->SetSiblingIndex(oldPlaceholder->object->SiblingIndex());
    liftedTarget->SetPlace(originalPlacement);
  }
  oldPlaceholder->object->Destroy();
}

// Moves the target back to its screen, because the screen's template sets the target's position for the new orientation.
void TargetPointer::BeforeRotation(ScreenOrientation, ScreenOrientation) {
  if (!isLifted) return;
  Release();
  mustLiftAgain = true;
}

// The popup has called Release before, unless the whole interface is being destroyed.
void TargetPointer::AtDestruction() {
  if (placeholder) placeholder->object->Destroy();
}

// ---- the hand

void TargetPointer::ShowHand() {
  constexpr float fadeDuration = .275f;  // s
  direction = {};
  hand->object->SetActive(true);
  const Ref<CanvasGroup> group = hand->object->Get<CanvasGroup>();
  group->SetAlpha(0);
  Tween::Fade(group, 1, fadeDuration)->SetEase(Ease::Linear)->SetDelay(settings.PointerDelay)->SetUnscaled();
  AnimateFinger();
}

// Lets the finger tap again and again, while the ring grows, flashes up and fades.
void TargetPointer::AnimateFinger() {
  constexpr float fingerDistance = 100;  // units from the target where the curve fingerBounce is 0
  constexpr float ringScale = .7f;
  const float ringFadeIn = ringFlash.duration * .15f;
  const float ringFadeOutStart = ringFlash.duration * .3f;
  const float ringFadeOut = ringFlash.duration * .7f;

  Kill(tapSequence);
  for (auto& part : {finger, ring}) Tween::KillAll(part);
  const Ref<Graphic> circle = ring->object->Get<Graphic>();
  finger->SetAnchoredPosition({0, -fingerDistance});
  ring->SetLocalScale(0);
  circle->SetAlpha(0);

  tapSequence = Sequence::Create();
  tapSequence->Insert(0, Tween::AnchorMoveY(finger, 0, fingerBounce.duration)->SetEase(fingerBounce.curve));
  tapSequence->Insert(0, Tween::Scale(ring, ringScale, ringFlash.duration)->SetEase(ringFlash.curve));
  tapSequence->Insert(0, Tween::Fade(circle, 1, ringFadeIn)->SetEase(Ease::Linear));
  tapSequence->Insert(ringFadeOutStart, Tween::Fade(circle, 0, ringFadeOut));
  tapSequence->SetLoops(-1)->SetUnscaled()->SetTarget(hand);
}

// Turns the hand so that it covers as little as possible, and moves its fingertip to the target.
void TargetPointer::AimHand() {
  const RectTransform& popupRect = RectOf(*object);
  const RectTransform* pointerTarget = target.Get();
  if (settings.PointerTarget) pointerTarget = settings.PointerTarget.Get();
  else if (targetButton) pointerTarget = &targetButton->rect;

  const Box targetBox = BoxIn(popupRect, *pointerTarget);
  direction = FindBestDirection(popupRect, targetBox, *target->object, direction);
  hand->SetAngle(direction.side.handAngle);
  const Vector2 tipPosition = direction.TipPosition(targetBox) + settings.PointerOffset;
  MoveIfNeeded(*hand, Vector3(popupRect.ToScreen()(tipPosition), 0));
}

}  // namespace UI::Popups
