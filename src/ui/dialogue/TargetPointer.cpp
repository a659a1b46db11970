#include "ui/dialogue/TargetPointer.h"
#include "engine/core/Register.h"

using namespace engine;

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

void TargetPointer::Lift(const TutorialPopupSettings& to) {
  Release(false);
  aim = to;
  target = to.TutorialTarget;
  if (!target) return;
  TakeUp();
  hand->object->SetActive(aim.ShowPointer);
  if (!aim.ShowPointer) return;
  const Ref<CanvasGroup> group = hand->object->Get<CanvasGroup>();
  group->SetAlpha(0);
  Tween::Fade(group, 1, .275f)->SetEase(Ease::Linear)->SetDelay(aim.PointerDelay)->SetUnscaled();
  Point();
}

void TargetPointer::Reposition(Ref<RectTransform> to) {
  TutorialPopupSettings next = aim;
  next.TutorialTarget = to;
  next.PointerTarget = nullptr;
  next.PointerDelay = 0;
  Lift(next);
}

// ---- up and back

void TargetPointer::TakeUp() {
  const Ref<SceneObject> above = target->object->Parent();
  Ref<SceneObject> made = SceneObject::Create("Replacement", above);
  made->SetSiblingIndex(target->object->SiblingIndex());
  standIn = RectOf(made);
  place = target->Place();
  standIn->SetPlace(place);
  const Ref<LayoutElement> room = made->Add<LayoutElement>(), own = target->object->Get<LayoutElement>();
  const Vector2 size = target->Size();
  room->SetSize(own && own->Size().x >= 0 ? own->Size() : size);
  if (own) {
    room->SetGrow(own->Grow());
    room->SetMinimum(own->Minimum());
    room->SetIgnore(own->IsIgnored());
  }
  target->object->SetParent(object);
  target->object->SetSiblingIndex(hand->object->SiblingIndex());
  target->SetAnchorMin({.5f, .5f});
  target->SetAnchorMax({.5f, .5f});
  target->SetSize(size);
  isLifted = true;
  CoverButton();
}

void TargetPointer::CoverButton() {
  targetButton = target->object->Get<Button>(Reach::Below);
  invisibleButton->object->SetActive(bool(targetButton));
  if (!targetButton) return;
  invisibleButton->object->SetParent(targetButton->object, false);
  invisibleButton->rect.Stretch();
  invisibleButton->SetReplacementButton(targetButton.As<KovraButton>());
  invisibleButton->SetInteractable(aim.ButtonEnabled);
  invisibleButton->ReleasePressLock();
  if (auto own = targetButton.As<KovraButton>()) own->ReleasePressLock();
}

void TargetPointer::Release(bool click) {
  if (!std::exchange(isLifted, false)) return;
  Kill(tapping);
  hand->object->SetActive(false);
  invisibleButton->object->SetParent(object, false);
  invisibleButton->object->SetActive(false);
  const Ref<Button> button = std::exchange(targetButton, nullptr);
  const Ref<RectTransform> up = std::exchange(target, nullptr), room = std::exchange(standIn, nullptr);
  if (!up) return;
  if (!room) return up->object->Destroy();  // its screen has gone
  up->object->SetParent(room->object->Parent(), false);
  up->object->SetSiblingIndex(room->object->SiblingIndex());
  up->SetPlace(place);
  room->object->Destroy();
  if (click && button) button->onClick();
}

void TargetPointer::AtDestruction() {
  if (standIn) standIn->object->Destroy();
}

// ---- the finger

void TargetPointer::Point() {
  Kill(tapping);
  for (auto& part : {finger, ring}) Tween::KillAll(part);
  finger->SetAnchoredPosition({0, -100});
  ring->SetLocalScale(0);
  const Ref<Graphic> circle = ring->object->Get<Graphic>();
  circle->SetAlpha(0);
  tapping = Sequence::Create();
  tapping->Insert(0, Tween::AnchorMoveY(finger, 0, fingerBounce.duration)->SetEase(fingerBounce.curve));
  tapping->Insert(0, Tween::Scale(ring, 2, ringFlash.duration)->SetEase(ringFlash.curve));
  tapping->Insert(0, Tween::Fade(circle, 1, ringFlash.duration * .15f)->SetEase(Ease::Linear));
  tapping->Insert(ringFlash.duration * .3f, Tween::Fade(circle, 0, ringFlash.duration * .7f));
  tapping->SetLoops(-1)->SetUnscaled()->SetTarget(hand);
}

// The screen behind may turn or scroll: the element stays over its room there, and the finger comes from where there is space.
void TargetPointer::AfterFrame() {
  if (!isLifted || !target || !standIn) return;
  auto move = [](RectTransform& rect, Vector3 to) {
    if (Distance(rect.Position(), to) > .01f) rect.SetPosition(to);
  };
  move(*target, standIn->Position());
  if (target->Size() != standIn->Size()) target->SetSize(standIn->Size());
  if (!hand->object->IsActive()) return;
  RectTransform& spot = aim.PointerTarget ? *aim.PointerTarget : targetButton ? targetButton->rect : *target;
  const RectTransform& around = RectOf(*object);
  Vector2 at = around.FromScreen(spot.ToScreen()(spot.Rect().Center())) + aim.PointerOffset;
  constexpr float reach = 64;  // units that the finger comes in over the edge: what stands in the middle stays readable
  const Vector2 inwards = glm::max(spot.Size() / 2.f - reach, Vector2(0));
  if (Canvas::shape == eShape::Landscape) {
    const bool fromLeft = at.x > 0;
    hand->SetAngle(fromLeft ? -90 : 90);
    at.x += fromLeft ? -inwards.x : inwards.x;
  } else {
    const bool fromBelow = at.y > -600;
    hand->SetAngle(fromBelow ? 0 : 180);
    at.y += fromBelow ? -inwards.y : inwards.y;
  }
  move(*hand, Vector3(around.ToScreen()(at), 0));
}

}  // namespace UI::Popups
