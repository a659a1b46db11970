#include "engine/interface/Controls.h"
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(Toggle);
REGISTER(Slider);
REGISTER(FillBar);
REGISTER(TabBar);
REGISTER(ScrollView);

// ---- toggle

void Toggle::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(value);
  OPTIONAL(track);
  OPTIONAL(knob);
  FIELD(onChange);
}

void Toggle::SetValue(bool to) {
  if (value == to) return;
  value = to;
  UpdateVisuals();
  onChange(value ? "true" : "false");
}
void Toggle::UpdateVisuals() {
  if (knob) {
    const float end = value ? 1 : 0;  // the end of the track where the knob lies
    Placement p = knob->Place();
    p.anchorMin.x = end;
    p.anchorMax.x = end;
    p.pivot.x = end;
    p.position.x = value ? -6.f : 6.f;  // units from that end
    knob->SetPlace(p);
    if (Graphic* graphic = knob->parts.graphic) graphic->SetColor(value ? colors::Ink : colors::Quiet);
  }
  if (track) track->SetColor(value ? colors::Accent : colors::Raised.Lighter(.12f));
}

// ---- slider

void Slider::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(value);
  FIELD(min);
  FIELD(max);
  FIELD(wholeNumbers);
  OPTIONAL(fill);
  OPTIONAL(handle);
  FIELD(onChange);
}

void Slider::SetValue(float to) {
  to = Clamp(wholeNumbers ? std::nearbyint(to) : to, min, max);
  const bool changed = value != to;
  value = to;
  UpdateVisuals();
  if (changed) onChange(std::to_string(value));
}
void Slider::AtPointerDown(PointerEvent& event) {
  scrollView = object->Get<ScrollView>(Scope::Ancestors);
  if (scrollView && !(scrollView->IsEnabled() && scrollView->IsVertical())) scrollView = nullptr;
  if (!scrollView) MoveTo(event);
}
void Slider::AtDrag(PointerEvent& event) {
  constexpr float minDistance = 12;  // units
  const Vector2 moved = glm::abs(rect.FromScreen(event.position) - rect.FromScreen(event.pressPosition));
  if (scrollView && moved.y > minDistance && moved.y > moved.x) {
    event.dragged = scrollView->object;
    event.eligibleForClick = false;
    scrollView->AtBeginDrag(event);
    return scrollView->AtDrag(event);
  }
  if (moved.x > minDistance) scrollView = nullptr;
  if (!scrollView) MoveTo(event);
}
void Slider::AtPointerUp(PointerEvent& event) {
  if (scrollView && event.eligibleForClick) MoveTo(event);
}
void Slider::MoveTo(const PointerEvent& event) {
  if (IsInteractable() && rect.Width() > 0)
    SetNormalised(Clamp01((rect.FromScreen(event.position).x - rect.Rect().min.x) / rect.Width()));
}
void Slider::UpdateVisuals() {
  auto setRange = [&](Ref<RectTransform> target, float from) {
    if (!target) return;
    Placement p = target->Place();
    p.anchorMin.x = from;
    p.anchorMax.x = Normalised();
    target->SetPlace(p);
  };
  setRange(fill, 0);
  setRange(handle, Normalised());
}

// ---- bar

void FillBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(value);
  FIELD(gain);
  FIELD(bar);
  OPTIONAL(more);
}

void FillBar::SetValue(float to, float newGain) {
  value = Clamp01(to);
  gain = newGain;
  if (bar) bar->SetFillAmount(value);
  if (more) more->SetFillAmount(value + gain);
}

// ---- tabs

void TabBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(selected);
  FIELD(tabs);
  FIELD(on);
  FIELD(off);
  FIELD(onSelect);
}

void TabBar::Select(int index) {
  if (selected == index) return;
  selected = index;
  UpdateVisuals();
  onSelect(std::to_string(index));
}
void TabBar::AtPointerClick(PointerEvent& event) {
  for (size_t i = 0; i < tabs.size(); ++i)
    if (tabs[i] && tabs[i]->Covers(event.position)) return Select(int(i));
}
void TabBar::UpdateVisuals() {
  for (int i = 0; i < int(tabs.size()); ++i) {
    SceneObject& tab = *tabs[size_t(i)]->object;
    if (auto mark = tab.Child("Mark")) mark->SetActive(i == selected);
    for (auto name : {"Icon", "Caption"})
      if (auto part = tab.Child(name)) part->Get<Graphic>()->SetColor(i == selected ? on : off);
  }
}

// ---- scrolling

void ScrollView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(content);
  OPTIONAL(viewport);
  FIELD(horizontal);
  FIELD(vertical);
  FIELD(inertia);
  FIELD(movement);
  FIELD(elasticity);
  FIELD(deceleration);
  FIELD(scrollStep);
  FIELD(onChange);
}

Box ScrollView::ContentBox() const {
  const Box bounds = content->Rect();
  const RectTransform& view = Viewport();
  const Affine toView = content->ToScreen();
  const Vector2 a = view.FromScreen(toView(bounds.min)), b = view.FromScreen(toView(bounds.max));
  return {glm::min(a, b), glm::max(a, b)};
}

Vector2 ScrollView::Overshoot(Vector2 moved) const {
  if (movement == Movement::Unrestricted || !content) return Vector2(0);
  const Box view = Viewport().Rect(), contentBox = ContentBox();
  Vector2 overshoot(0);
  for (int axis = 0; axis < 2; ++axis) {
    const bool scrolls = axis == 0 ? horizontal : vertical;
    if (!scrolls) continue;
    // Content that is smaller than the view rests at its pivot.
    const float unused = std::max(0.f, view.Size()[axis] - contentBox.Size()[axis]), pivot = content->Pivot()[axis];
    const float contentMin = contentBox.min[axis] + moved[axis] - unused * pivot,
                contentMax = contentBox.max[axis] + moved[axis] + unused * (1 - pivot);
    const float missingAbove = view.max[axis] - contentMax, missingBelow = view.min[axis] - contentMin;
    // A gap at the left or the top is closed first.
    if (axis == 0) overshoot.x = missingBelow < -.01f ? missingBelow : std::max(0.f, missingAbove);
    else overshoot.y = missingAbove > .01f ? missingAbove : std::min(0.f, missingBelow);
    if (std::abs(overshoot[axis]) < .01f) overshoot[axis] = 0;
  }
  return overshoot;
}

void ScrollView::MoveContent(Vector2 to) {
  const Vector2 position = content->AnchoredPosition();
  content->SetAnchoredPosition({horizontal ? to.x : position.x, vertical ? to.y : position.y});
}

void ScrollView::StopMovement() {
  velocity = Vector2(0);
  StopAnimations();
}
// Stops scroll animations, since the player is scrolling now.
void ScrollView::StopAnimations() {
  Tween::KillAll(content);
  Tween::KillAll(this);
}

// A touch that stops a fast glide isn't a click: the player didn't aim at the content that is now under the finger.
void ScrollView::AtPotentialDrag(PointerEvent& event) {
  constexpr float minGlideSpeed = 300;  // units a second
  if (glm::length(velocity) > minGlideSpeed) event.eligibleForClick = false;
  velocity = Vector2(0);
}

void ScrollView::AtBeginDrag(PointerEvent& event) {
  if (!content) return;
  StopAnimations();
  dragging = true;
  pointerId = event.id;
  dragStart = Viewport().FromScreen(event.pressPosition);
  contentStart = content->AnchoredPosition();
}

void ScrollView::AtDrag(PointerEvent& event) {
  if (!dragging || !content || event.id != pointerId) return;
  wasDragged = true;
  Vector2 to = contentStart + Viewport().FromScreen(event.position) - dragStart;
  const Vector2 overshoot = Overshoot(to - content->AnchoredPosition()), viewSize = Viewport().Size();
  to += overshoot;
  if (movement == Movement::Elastic)  // the further the content is beyond its end, the less it follows the finger
    for (int axis = 0; axis < 2; ++axis)
      if (overshoot[axis] != 0 && viewSize[axis] > 0)
        to[axis] -= Sign(overshoot[axis]) * (1 - 1 / (std::abs(overshoot[axis]) * .55f / viewSize[axis] + 1)) * viewSize[axis];
  MoveContent(to);
}

void ScrollView::AtPointerScroll(PointerEvent& event) {
  if (!content) return;
  StopAnimations();
  const float sidewaysStep = std::max(scrollStep, Viewport().Width() / 6);
  const Vector2 movement =
      vertical ? Vector2(0, -event.scroll.y * scrollStep) : Vector2(event.HorizontalScroll() * sidewaysStep, 0);
  MoveContent(content->AnchoredPosition() + movement + Overshoot(movement));
}

void ScrollView::AfterFrame() {
  if (!content) return;
  const float delta = Clock::realDelta;
  const Vector2 position = content->AnchoredPosition();
  if (!hasLastPosition) lastPosition = position;
  hasLastPosition = true;
  const bool isHeld = wasDragged || dragging;
  wasDragged = false;
  if (delta > 0 && isHeld && inertia) {
    // smoothed over a tenth of a second
    const Vector2 averageVelocity = Lerp(velocity, (position - lastPosition) / delta, delta * 10);
    for (int axis = 0; axis < 2; ++axis)
      if (dragging || std::abs(averageVelocity[axis]) > std::abs(velocity[axis])) velocity[axis] = averageVelocity[axis];
  }
  if (!isHeld && delta > 0) Glide(delta);
  const Vector2 newPosition = content->AnchoredPosition();
  if (newPosition == lastPosition) return;
  lastPosition = newPosition;
  onChange();
}

// Lets the released content glide on, or spring back from beyond its end.
void ScrollView::Glide(float delta) {
  const Vector2 overshoot = Overshoot(), position = content->AnchoredPosition();
  if (overshoot == Vector2(0) && velocity == Vector2(0)) return;
  Vector2 to = position;
  for (int axis = 0; axis < 2; ++axis) {
    if (movement == Movement::Elastic && overshoot[axis] != 0) {
      to[axis] = SmoothDamp(position[axis], position[axis] + overshoot[axis], velocity[axis], elasticity, delta);
      if (std::abs(velocity[axis]) < 1) {
        velocity[axis] = 0;
        to[axis] = position[axis] + overshoot[axis];
      }
    } else if (inertia) {
      const float remainingFraction = std::pow(deceleration, delta);
      to[axis] += velocity[axis] * (remainingFraction - 1) / std::log(deceleration);  // the same distance at any frame rate
      velocity[axis] *= remainingFraction;
      if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
    } else velocity[axis] = 0;
  }
  if (movement == Movement::Clamped) to += Overshoot(to - position);
  MoveContent(to);
}

Vector2 ScrollView::NormalizedPosition() const {
  if (!content) return Vector2(0);
  const Box view = Viewport().Rect(), contentBox = ContentBox();
  const Vector2 hidden = contentBox.Size() - view.Size(), below = view.min - contentBox.min;
  return {hidden.x > 0 ? below.x / hidden.x : 0, hidden.y > 0 ? below.y / hidden.y : 1};
}
void ScrollView::SetNormalizedPosition(Vector2 to) {
  if (!content) return;
  const Box view = Viewport().Rect(), contentBox = ContentBox();
  const Vector2 hidden = glm::max(contentBox.Size() - view.Size(), Vector2(0));
  const Vector2 movement = view.min - hidden * to - contentBox.min;
  MoveContent(content->AnchoredPosition() + movement + Overshoot(movement));
}

}  // namespace engine
