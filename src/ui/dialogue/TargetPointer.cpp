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
  Release();
  isRepositioning = true;
}

void TargetPointer::Lift(const TutorialPopupSettings& to) {
  Release();
  settings = to;
  directionIndex = 0;
  target = to.TutorialTarget;
  if (!target) return;
  LiftTarget();
  hand->object->SetActive(settings.ShowPointer);
  if (!settings.ShowPointer) return;
  const Ref<CanvasGroup> group = hand->object->Get<CanvasGroup>();
  group->SetAlpha(0);
  Tween::Fade(group, 1, .275f)->SetEase(Ease::Linear)->SetDelay(settings.PointerDelay)->SetUnscaled();
  Point();
}

void TargetPointer::Reposition(Ref<RectTransform> to) {
  TutorialPopupSettings next = settings;
  next.TutorialTarget = to;
  next.PointerTarget = nullptr;
  next.PointerDelay = 0;
  Lift(next);
}

// ---- lifting and releasing

void TargetPointer::LiftTarget() {
  const Ref<SceneObject> parent = target->object->Parent();
  Ref<SceneObject> placeholderObject = SceneObject::Create("Replacement", parent);
  placeholderObject->SetSiblingIndex(target->object->SiblingIndex());
  placeholder = RectOf(placeholderObject);
  originalPlacement = target->Place();
  placeholder->SetPlace(originalPlacement);
  const Ref<LayoutElement> placeholderLayout = placeholderObject->Add<LayoutElement>(),
                           targetLayout = target->object->Get<LayoutElement>();
  const Vector2 size = target->Size();
  placeholderLayout->SetSize(targetLayout && targetLayout->Size().x >= 0 ? targetLayout->Size() : size);
  if (targetLayout) {
    placeholderLayout->SetGrow(targetLayout->Grow());
    placeholderLayout->SetMinimum(targetLayout->Minimum());
    placeholderLayout->SetIgnore(targetLayout->IsIgnored());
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
  targetButton = target->object->Get<Button>(Scope::Descendants);
  invisibleButton->object->SetActive(bool(targetButton));
  if (!targetButton) return;
  invisibleButton->object->SetParent(targetButton->object, KeptPose::Local);
  invisibleButton->rect.Stretch();
  invisibleButton->SetReplacementButton(targetButton.As<KovraButton>());
  invisibleButton->SetInteractable(settings.ButtonEnabled);
  invisibleButton->ReleasePressLock();
  if (auto kovraButton = targetButton.As<KovraButton>()) kovraButton->ReleasePressLock();
}

void TargetPointer::Release(bool click) {
  isRepositioning = false;
  if (!isLifted) return;
  isLifted = false;
  Kill(tapSequence);
  hand->object->SetActive(false);
  invisibleButton->object->SetParent(object, KeptPose::Local);
  invisibleButton->object->SetActive(false);
  const Ref<Button> button = std::exchange(targetButton, nullptr);
  const Ref<RectTransform> liftedTarget = std::exchange(target, nullptr), oldPlaceholder = std::exchange(placeholder, nullptr);
  if (!liftedTarget) return;
  if (!oldPlaceholder) return liftedTarget->object->Destroy();  // the screen has been destroyed
  liftedTarget->object->SetParent(oldPlaceholder->object->Parent(), KeptPose::Local);
  liftedTarget->object->SetSiblingIndex(oldPlaceholder->object->SiblingIndex());
  liftedTarget->SetPlace(originalPlacement);
  oldPlaceholder->object->Destroy();
  if (click && button) button->Click();
}

void TargetPointer::AtDestruction() {
  if (placeholder) placeholder->object->Destroy();
}

// ---- the finger

void TargetPointer::Point() {
  Kill(tapSequence);
  for (auto& part : {finger, ring}) Tween::KillAll(part);
  finger->SetAnchoredPosition({0, -100});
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

static Box BoxIn(const RectTransform& container, const RectTransform& rect) {
  const Affine toScreen = rect.ToScreen();
  return {container.FromScreen(toScreen(rect.Rect().min)), container.FromScreen(toScreen(rect.Rect().max))};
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
static Box InkIn(const RectTransform& container, TextLabel& label) {
  const Box labelRect = label.rect.Rect(), ink = label.Layout().ink;
  const Vector2 start(labelRect.min.x, labelRect.max.y);
  const Affine toScreen = label.rect.ToScreen();
  return {container.FromScreen(toScreen(start + ink.min)), container.FromScreen(toScreen(start + ink.max))};
}

// A direction from which to point at a box: the side from which the hand comes, its rotation, and where it touches that edge.
struct PointingDirection {
  Vector2 side;
  float angle;                                         // degrees
  float edgeOffset;                                    // fraction of the edge, from its middle
  Vector2 Right() const { return {-side.y, side.x}; }  // from the hand's view
  Vector2 TipPosition(const Box& targetBox) const {
    constexpr float overlap = 20;  // units; the tip goes only this far over the edge, so that the middle stays readable
    return targetBox.Center() + side * glm::max(targetBox.Size() / 2.f - overlap, Vector2(0)) +
        Right() * targetBox.Size() * edgeOffset;
  }
  Box HandBounds(const Box& targetBox) const {        // area that the hand covers while it taps
    constexpr Vector2 palm{-60, 190}, thumb{110, 0};  // units, from the tip: to its right, and back
    const Vector2 a = TipPosition(targetBox) + Right() * palm.x + side * palm.y,
                  b = TipPosition(targetBox) + Right() * thumb.x + side * thumb.y;
    return {glm::min(a, b), glm::max(a, b)};
  }
};
static constexpr Vector2 below{0, -1}, rightOf{1, 0}, leftOf{-1, 0}, above{0, 1};
static constexpr float offCentre = .3f;
static constexpr PointingDirection pointingDirections[] = {
    {below, 0, 0},
    {rightOf, 90, 0},
    {leftOf, -90, 0},
    {above, 180, 0},
    {below, 0, offCentre},
    {below, 0, -offCentre},
    {rightOf, 90, offCentre},
    {rightOf, 90, -offCentre},
    {leftOf, -90, offCentre},
    {leftOf, -90, -offCentre},
    {above, 180, offCentre},
    {above, 180, -offCentre},
};

// A text or a button that the hand should not cover.
struct Obstacle {
  Box box;
  float weight;
};

static std::vector<Obstacle> FindObstacles(const RectTransform& container, const Box& targetBox, const SceneObject& target) {
  constexpr float popupTextWeight = 4, usualFontSize = 40;
  std::vector<Obstacle> obstacles;
  for (const Ref<KovraButton>& button : SceneObject::AllInScenes<KovraButton>()) {
    const Box box = BoxIn(container, button->rect);
    const bool liesOverTarget = Area(box.Intersection(targetBox)) >= .5f * Area(targetBox);  // such as one for the whole screen
    if (!IsWithin(target, button->object) && !liesOverTarget) obstacles.push_back({box, 1});
  }
  for (const Ref<TextLabel>& label : SceneObject::AllInScenes<TextLabel>()) {
    if (label->Text().empty()) continue;
    const bool isInPopup = IsWithin(*container.object, label->object);  // like the lifted target
    obstacles.push_back({InkIn(container, *label), (isInPopup ? popupTextWeight : 1) * label->Layout().fontSize / usualFontSize});
  }
  return obstacles;
}

// Returns the index of the direction in which the hand stays on the screen and covers the least of texts and other buttons.
static size_t FindBestDirection(const RectTransform& container, const Box& targetBox, const SceneObject& target, size_t current) {
  constexpr float offScreenPenalty = 10, offCentrePenalty = .1f;
  constexpr float changePenalty = .2f;  // hysteresis, so that the hand doesn't jump back and forth
  const std::vector<Obstacle> obstacles = FindObstacles(container, targetBox, target);
  const auto cost = [&](size_t i) {
    const Box hand = pointingDirections[i].HandBounds(targetBox);
    float sum = offScreenPenalty * (1 - Area(hand.Intersection(container.Rect())) / Area(hand));
    if (pointingDirections[i].edgeOffset != 0) sum += offCentrePenalty;
    if (i != current) sum += changePenalty;
    for (const Obstacle& obstacle : obstacles)
      if (const float area = Area(obstacle.box); area > 0) sum += obstacle.weight * Area(hand.Intersection(obstacle.box)) / area;
    return sum;
  };
  return std::ranges::min(std::views::iota(size_t(0), std::size(pointingDirections)), {}, cost);
}

// Keeps the lifted element above its stand-in, since the screen behind may rotate or scroll, and updates the hand's direction.
void TargetPointer::AfterFrame() {
  if (isRepositioning) {
    settings.PointerDelay = 0;
    Lift(settings);
  }
  if (!isLifted || !target || !placeholder) return;
  auto move = [](RectTransform& rect, Vector3 to) {
    if (Distance(rect.Position(), to) > .01f) rect.SetPosition(to);
  };
  move(*target, placeholder->Position());
  if (target->Size() != placeholder->Size()) target->SetSize(placeholder->Size());
  if (!hand->object->IsActive()) return;
  const RectTransform& popupRect = RectOf(*object);
  const RectTransform* pointerTarget = target.Get();
  if (settings.PointerTarget) pointerTarget = settings.PointerTarget.Get();
  else if (targetButton) pointerTarget = &targetButton->rect;
  const Box targetBox = BoxIn(popupRect, *pointerTarget);
  directionIndex = FindBestDirection(popupRect, targetBox, *target->object, directionIndex);
  hand->SetAngle(pointingDirections[directionIndex].angle);
  const Vector2 tipPosition = pointingDirections[directionIndex].TipPosition(targetBox) + settings.PointerOffset;
  move(*hand, Vector3(popupRect.ToScreen()(tipPosition), 0));
}

}  // namespace UI::Popups
