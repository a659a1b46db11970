#include "ui/dialogue/TargetPointer.h"
#include <ranges>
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

void TargetPointer::AtCreation() { DeviceScreen::ScreenOrientationChanged.Add<&TargetPointer::BeforeRotation>(this); }

// Returns the target to its screen before a rotation, since its template is about to reposition it there.
void TargetPointer::BeforeRotation(ScreenOrientation, ScreenOrientation) {
  if (!isLifted) return;
  Release(false);
  isRepositioning = true;
}

void TargetPointer::Lift(const TutorialPopupSettings& to) {
  Release(false);
  aim = to;
  way = 0;
  target = to.TutorialTarget;
  if (!target) return;
  LiftTarget();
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

// ---- lifting and releasing

void TargetPointer::LiftTarget() {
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
  isRepositioning = false;
  if (!std::exchange(isLifted, false)) return;
  Kill(tapping);
  hand->object->SetActive(false);
  invisibleButton->object->SetParent(object, false);
  invisibleButton->object->SetActive(false);
  const Ref<Button> button = std::exchange(targetButton, nullptr);
  const Ref<RectTransform> up = std::exchange(target, nullptr), room = std::exchange(standIn, nullptr);
  if (!up) return;
  if (!room) return up->object->Destroy();  // the screen has been destroyed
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

// Returns the bounds of the drawn glyphs, since a text's rectangle may be far larger.
static Box InkIn(const RectTransform& room, TextLabel& label) {
  const Box place = label.rect.Rect(), ink = label.Layout().ink;
  const Vector2 start(place.min.x, place.max.y);
  const Affine toScreen = label.rect.ToScreen();
  return {room.FromScreen(toScreen(start + ink.min)), room.FromScreen(toScreen(start + ink.max))};
}

// A way to point at a box: the side from which the hand comes, its rotation, and where it touches that edge.
struct Way {
  Vector2 side;
  float angle;                                         // degrees
  float along;                                         // share of the edge, from its middle
  Vector2 Right() const { return {-side.y, side.x}; }  // from the hand's view
  Vector2 Tip(const Box& spot) const {
    constexpr float reach = 20;  // units; the tip goes only this far over the edge, so that the middle stays readable
    return spot.Center() + side * glm::max(spot.Size() / 2.f - reach, Vector2(0)) + Right() * spot.Size() * along;
  }
  Box Hand(const Box& spot) const {                   // area that the hand covers while it taps
    constexpr Vector2 palm{-60, 190}, thumb{110, 0};  // units, from the tip: to its right, and back
    const Vector2 a = Tip(spot) + Right() * palm.x + side * palm.y, b = Tip(spot) + Right() * thumb.x + side * thumb.y;
    return {glm::min(a, b), glm::max(a, b)};
  }
};
static constexpr float offCentre = .3f;
static constexpr Way ways[] = {{{0, -1}, 0, 0}, {{1, 0}, 90, 0}, {{-1, 0}, -90, 0}, {{0, 1}, 180, 0}, {{0, -1}, 0, offCentre},
    {{0, -1}, 0, -offCentre}, {{1, 0}, 90, offCentre}, {{1, 0}, 90, -offCentre}, {{-1, 0}, -90, offCentre},
    {{-1, 0}, -90, -offCentre}, {{0, 1}, 180, offCentre}, {{0, 1}, 180, -offCentre}};

// Returns the index of the way in which the hand stays on the screen and covers the least of texts and other buttons. Texts of the
// popup and of the target have the highest weight.
static size_t BestWay(const RectTransform& room, const Box& spot, const SceneObject& target, size_t current) {
  constexpr float popupTextWeight = 4, usualFontSize = 40, offScreenPenalty = 10, offCentrePenalty = .1f, changePenalty = .2f;
  struct Other {
    Box box;
    float weight;
  };
  std::vector<Other> others;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>())
    if (const Box box = BoxIn(room, button->rect);
        !IsWithin(target, button->object) && Area(box.Intersection(spot)) < .5f * Area(spot))
      others.push_back({box, 1});
  for (const Ref<TextLabel>& label : SceneObject::AllInScenes<TextLabel>())
    if (!label->Text().empty())
      others.push_back({InkIn(room, *label),
          (IsWithin(*room.object, label->object) ? popupTextWeight : 1) * label->Layout().fontSize / usualFontSize});
  const auto cost = [&](size_t i) {
    const Box hand = ways[i].Hand(spot);
    float sum = offScreenPenalty * (1 - Area(hand.Intersection(room.Rect())) / Area(hand));
    if (ways[i].along != 0) sum += offCentrePenalty;
    if (i != current) sum += changePenalty;  // hysteresis, so that the hand doesn't jump back and forth
    for (const Other& other : others)
      if (const float area = Area(other.box); area > 0) sum += other.weight * Area(hand.Intersection(other.box)) / area;
    return sum;
  };
  return std::ranges::min(std::views::iota(size_t(0), std::size(ways)), {}, cost);
}

// Keeps the lifted element above its stand-in, since the screen behind may rotate or scroll, and updates the hand's direction.
void TargetPointer::AfterFrame() {
  if (isRepositioning) {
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
  way = BestWay(around, spot, *target->object, way);
  hand->SetAngle(ways[way].angle);
  move(*hand, Vector3(around.ToScreen()(ways[way].Tip(spot) + aim.PointerOffset), 0));
}

}  // namespace UI::Popups
