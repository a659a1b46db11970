#include "ui/dialogue/TargetPointer.h"
#include "engine/core/Register.h"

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

void TargetPointer::AtCreation() { DeviceScreen::ScreenOrientationChanged.Add<&TargetPointer::BeforeTurn>(this); }

// The target's template is about to give it another place in its screen: it goes back there for that.
void TargetPointer::BeforeTurn(ScreenOrientation, ScreenOrientation) {
  if (!isLifted) return;
  Release(false);
  isAwaited = true;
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
  isAwaited = false;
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
  if (click && button) button->Click();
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
  tapping->Insert(0, Tween::Scale(ring, .7f, ringFlash.duration)->SetEase(ringFlash.curve));
  tapping->Insert(0, Tween::Fade(circle, 1, ringFlash.duration * .15f)->SetEase(Ease::Linear));
  tapping->Insert(ringFlash.duration * .3f, Tween::Fade(circle, 0, ringFlash.duration * .7f));
  tapping->SetLoops(-1)->SetUnscaled()->SetTarget(hand);
}

static Box BoxIn(const RectTransform& room, const RectTransform& it) {
  const Affine toScreen = it.ToScreen();
  return {room.FromScreen(toScreen(it.Rect().min)), room.FromScreen(toScreen(it.Rect().max))};
}
static bool IsWithin(const SceneObject& outer, Ref<SceneObject> inner) {
  while (inner && inner.Get() != &outer) inner = inner->Parent();
  return bool(inner);
}
static float Area(const Box& box) {
  const Vector2 size = glm::max(box.Size(), Vector2(0));
  return size.x * size.y;
}

// From where the hand comes, and how it is turned then.
struct Side {
  Vector2 way;
  float angle;  // degrees
};
static constexpr Side sides[] = {{{0, -1}, 0}, {{1, 0}, 90}, {{-1, 0}, -90}, {{0, 1}, 180}};
static Vector2 TipAt(const Box& spot, const Side& side) {
  constexpr float reach = 20;  // units over the edge: what stands in the middle stays readable
  return spot.Center() + side.way * glm::max(spot.Size() / 2.f - reach, Vector2(0));
}

// The side on which the hand stays on the screen, and hides the smallest shares of what is said and of what else can be pressed.
static const Side& BestSide(const RectTransform& room, const Box& spot, const SceneObject& target) {
  constexpr float length = 190, halfWidth = 90;  // units, of the hand
  constexpr float words = 4, beyondTheScreen = 10;
  struct Other {
    Box box;
    float weight;
  };
  std::vector<Other> others;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>())
    if (const Box box = BoxIn(room, button->rect); !IsWithin(target, button->object) && Area(box.Common(spot)) < .5f * Area(spot))
      others.push_back({box, 1});
  for (const Ref<TextLabel>& label : room.object->All<TextLabel>(Reach::Below))
    if (!IsWithin(target, label->object)) others.push_back({BoxIn(room, label->rect), words});
  const auto hidden = [&](const Side& side) {
    const Vector2 tip = TipAt(spot, side);
    const Vector2 end = tip + side.way * length;
    const Vector2 across = glm::abs(Vector2(side.way.y, side.way.x)) * halfWidth;
    const Box hand{glm::min(tip, end) - across, glm::max(tip, end) + across};
    float loss = beyondTheScreen * (1 - Area(hand.Common(room.Rect())) / Area(hand));
    for (const Other& other : others)
      if (const float area = Area(other.box); area > 0) loss += other.weight * Area(hand.Common(other.box)) / area;
    return loss;
  };
  return *std::ranges::min_element(sides, {}, hidden);
}

// The screen behind may turn or scroll: the element stays over its room there, and the finger comes from where there is space.
void TargetPointer::AfterFrame() {
  if (isAwaited) {
    aim.PointerDelay = 0;
    Lift(aim);
  }
  if (!isLifted || !target || !standIn) return;
  auto move = [](RectTransform& rect, Vector3 to) {
    if (Distance(rect.Position(), to) > .01f) rect.SetPosition(to);
  };
  move(*target, standIn->Position());
  if (target->Size() != standIn->Size()) target->SetSize(standIn->Size());
  if (!hand->object->IsActive()) return;
  const RectTransform& around = RectOf(*object);
  const Box spot = BoxIn(around, aim.PointerTarget ? *aim.PointerTarget : targetButton ? targetButton->rect : *target);
  const Side& side = BestSide(around, spot, *target->object);
  hand->SetAngle(side.angle);
  move(*hand, Vector3(around.ToScreen()(TipAt(spot, side) + aim.PointerOffset), 0));
}

}  // namespace UI::Popups
