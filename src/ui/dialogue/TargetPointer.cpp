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

// Returns the target to its screen before a rotation, since its template is about to reposition it there.
void TargetPointer::BeforeRotation(ScreenOrientation, ScreenOrientation) {
  if (!isLifted) return;
  Release();
  isRepositioning = true;  // AfterFrame lifts the target again, once the template has placed it
}

void TargetPointer::Lift(const TutorialPopupSettings& newSettings) {
  Release();
  settings = newSettings;
  direction = fromBelow;
  target = settings.TutorialTarget;
  if (!target) return;
  LiftTarget();
  hand->object->SetActive(settings.ShowPointer);
  if (!settings.ShowPointer) return;
  const Ref<CanvasGroup> group = hand->object->Get<CanvasGroup>();
  group->SetAlpha(0);
  Tween::Fade(group, 1, .275f)->SetEase(Ease::Linear)->SetDelay(settings.PointerDelay)->SetUnscaled();
  AnimateFinger();
}

void TargetPointer::Reposition(Ref<RectTransform> newTarget) {
  TutorialPopupSettings next = settings;
  next.TutorialTarget = newTarget;
  next.PointerTarget = nullptr;
  next.PointerDelay = 0;
  Lift(next);
}

// ---- lifting and releasing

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

void TargetPointer::LiftTarget() {
  const Ref<SceneObject> parent = target->object->Parent();
  Ref<SceneObject> placeholderObject = SceneObject::Create("Replacement", parent);
  placeholderObject->SetSiblingIndex(target->object->SiblingIndex());
  placeholder = RectOf(placeholderObject);
  originalPlacement = target->Place();
  placeholder->SetPlace(originalPlacement);
  const Vector2 size = target->Size();
  CopyLayout(*target, *placeholderObject);
  target->object->SetParent(object);
  target->object->SetSiblingIndex(hand->object->SiblingIndex());
  target->SetAnchorMin({.5f, .5f});
  target->SetAnchorMax({.5f, .5f});
  target->SetSize(size);
  isLifted = true;
  CoverButton();
}

void TargetPointer::CoverButton() {
  targetButton = target->object->Get<Button>(Scope::Descendants);
  invisibleButton->object->SetActive(bool(targetButton));
  if (!targetButton) return;
  invisibleButton->object->SetParent(targetButton->object, KeptPose::Local);
  invisibleButton->rect.Stretch();
  invisibleButton->SetReplacementButton(targetButton.As<KovraButton>());
  invisibleButton->SetInteractable(settings.ButtonEnabled);
  // Both buttons forget a finger that still presses them, since it would block the next press.
  invisibleButton->ReleasePressLock();
  if (auto kovraButton = targetButton.As<KovraButton>()) kovraButton->ReleasePressLock();
}

void TargetPointer::ReleaseAndClick() {
  const Ref<Button> button = placeholder ? targetButton : nullptr;  // without a placeholder, the screen has been destroyed
  Release();
  if (button) button->Click();
}

void TargetPointer::Release() {
  isRepositioning = false;
  if (!isLifted) return;
  isLifted = false;
  Kill(tapSequence);
  hand->object->SetActive(false);
  invisibleButton->object->SetParent(object, KeptPose::Local);
  invisibleButton->object->SetActive(false);
  targetButton = nullptr;
  const Ref<RectTransform> liftedTarget = std::exchange(target, nullptr);
  const Ref<RectTransform> oldPlaceholder = std::exchange(placeholder, nullptr);
  if (liftedTarget && oldPlaceholder) {
    liftedTarget->object->SetParent(oldPlaceholder->object->Parent(), KeptPose::Local);
    liftedTarget->object->SetSiblingIndex(oldPlaceholder->object->SiblingIndex());
    liftedTarget->SetPlace(originalPlacement);
  } else if (liftedTarget) liftedTarget->object->Destroy();  // the element's screen has been destroyed, so the element can't return
  if (oldPlaceholder) oldPlaceholder->object->Destroy();
}

// The popup has called Release before, unless the whole interface is being destroyed.
void TargetPointer::AtDestruction() {
  if (placeholder) placeholder->object->Destroy();
}

// ---- the finger

void TargetPointer::AnimateFinger() {
  constexpr float liftHeight = 100;  // units from the target to the lifted finger
  Kill(tapSequence);
  for (auto& part : {finger, ring}) Tween::KillAll(part);
  finger->SetAnchoredPosition({0, -liftHeight});
  ring->SetLocalScale(0);
  const Ref<Graphic> circle = ring->object->Get<Graphic>();
  circle->SetAlpha(0);
  tapSequence = Sequence::Create();
  tapSequence->Insert(0, Tween::AnchorMoveY(finger, 0, fingerBounce.duration)->SetEase(fingerBounce.curve));
  tapSequence->Insert(0, Tween::Scale(ring, .7f, ringFlash.duration)->SetEase(ringFlash.curve));
  tapSequence->Insert(0, Tween::Fade(circle, 1, ringFlash.duration * .15f)->SetEase(Ease::Linear));
  tapSequence->Insert(ringFlash.duration * .3f, Tween::Fade(circle, 0, ringFlash.duration * .7f));
  tapSequence->SetLoops(-1)->SetUnscaled()->SetTarget(hand);
}

void TargetPointer::AfterFrame() {
  if (isRepositioning) {
    settings.PointerDelay = 0;
    Lift(settings);
  }
  if (!isLifted || !target || !placeholder) return;
  FollowPlaceholder();
  if (hand->object->IsActive()) AimHand();
}

static void MoveIfNeeded(RectTransform& rect, Vector3 to) {
  constexpr float tolerance = .01f;
  if (Distance(rect.Position(), to) > tolerance) rect.SetPosition(to);
}

// Keeps the lifted element above its placeholder, since the screen behind may rotate or scroll.
void TargetPointer::FollowPlaceholder() {
  MoveIfNeeded(*target, placeholder->Position());
  if (target->Size() != placeholder->Size()) target->SetSize(placeholder->Size());
}

// Turns the hand so that it covers as little as possible, and moves its fingertip to the target.
void TargetPointer::AimHand() {
  const RectTransform& popupRect = RectOf(*object);
  const RectTransform* pointerTarget = target.Get();
  if (settings.PointerTarget) pointerTarget = settings.PointerTarget.Get();
  else if (targetButton) pointerTarget = &targetButton->rect;
  const Box targetBox = BoxIn(popupRect, *pointerTarget);
  direction = FindBestDirection(popupRect, targetBox, *target->object, direction);
  hand->SetAngle(direction.angle);
  const Vector2 tipPosition = direction.TipPosition(targetBox) + settings.PointerOffset;
  MoveIfNeeded(*hand, Vector3(popupRect.ToScreen()(tipPosition), 0));
}

}  // namespace UI::Popups
