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
  if (std::exchange(value, to) == to) return;
  Show();
  onChange(value ? "true" : "false");
}
void Toggle::Show() {
  if (knob) {
    Placement p = knob->Place();
    p.anchorMin.x = p.anchorMax.x = p.pivot.x = value ? 1.f : 0.f;
    p.position.x = value ? -6.f : 6.f;
    knob->SetPlace(p);
    if (Graphic* face = knob->parts.graphic) face->SetColor(value ? colours::Ink : colours::Quiet);
  }
  if (track) track->SetColor(value ? colours::Accent : colours::Raised.Lighter(.12f));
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
  const bool changed = std::exchange(value, to) != to;
  Show();
  if (changed) onChange(std::to_string(value));
}
void Slider::AtPointerDown(PointerEvent& event) {
  list = object->Get<ScrollView>(Reach::Above);
  if (list && !(list->IsEnabled() && list->IsVertical())) list = nullptr;
  if (!list) Follow(event);
}
void Slider::AtDrag(PointerEvent& event) {
  constexpr float clear = 12;  // units
  const Vector2 way = glm::abs(rect.FromScreen(event.position) - rect.FromScreen(event.pressPosition));
  if (list && way.y > clear && way.y > way.x) {
    event.dragged = list->object;
    event.eligibleForClick = false;
    list->AtBeginDrag(event);
    return list->AtDrag(event);
  }
  if (way.x > clear) list = nullptr;
  if (!list) Follow(event);
}
void Slider::AtPointerUp(PointerEvent& event) {
  if (list && event.eligibleForClick) Follow(event);
}
void Slider::Follow(const PointerEvent& event) {
  if (IsInteractable() && rect.Width() > 0)
    SetNormalised(Clamp01((rect.FromScreen(event.position).x - rect.Rect().min.x) / rect.Width()));
}
void Slider::Show() {
  auto reach = [&](Ref<RectTransform> part, float from) {
    if (!part) return;
    Placement p = part->Place();
    p.anchorMin.x = from;
    p.anchorMax.x = Normalised();
    part->SetPlace(p);
  };
  reach(fill, 0);
  reach(handle, Normalised());
}

// ---- bar

void FillBar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(value);
  FIELD(gain);
  FIELD(bar);
  OPTIONAL(more);
}

void FillBar::SetValue(float to, float add) {
  value = Clamp01(to);
  gain = add;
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
  if (std::exchange(selected, index) == index) return;
  Show();
  onSelect(std::to_string(index));
}
void TabBar::AtPointerClick(PointerEvent& event) {
  for (size_t i = 0; i < tabs.size(); ++i)
    if (tabs[i] && tabs[i]->Covers(event.position)) return Select(int(i));
}
void TabBar::Show() {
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
  const Box own = content->Rect();
  const RectTransform& view = Viewport();
  const Affine toView = content->ToScreen();
  const Vector2 a = view.FromScreen(toView(own.min)), b = view.FromScreen(toView(own.max));
  return {glm::min(a, b), glm::max(a, b)};
}

Vector2 ScrollView::Beyond(Vector2 moved) const {
  if (movement == Movement::Unrestricted || !content) return Vector2(0);
  const Box view = Viewport().Rect(), box = ContentBox();
  Vector2 back(0);
  for (int axis = 0; axis < 2; ++axis) {
    if (!(axis ? vertical : horizontal)) continue;
    const float spare = std::max(0.f, view.Size()[axis] - box.Size()[axis]), pivot = content->Pivot()[axis];
    const float low = box.min[axis] + moved[axis] - spare * pivot, high = box.max[axis] + moved[axis] + spare * (1 - pivot);
    const float up = view.max[axis] - high, down = view.min[axis] - low;  // content smaller than the view rests at its pivot
    back[axis] = axis ? up > .01f ? up : std::min(0.f, down) : down < -.01f ? down : std::max(0.f, up);
    if (std::abs(back[axis]) < .01f) back[axis] = 0;
  }
  return back;
}

void ScrollView::MoveContent(Vector2 to) {
  const Vector2 now = content->AnchoredPosition();
  content->SetAnchoredPosition({horizontal ? to.x : now.x, vertical ? to.y : now.y});
}

void ScrollView::StopMovement() {
  velocity = Vector2(0);
  StopGliding();
}
// Stops scroll animations, since the player is scrolling now.
void ScrollView::StopGliding() {
  Tween::KillAll(content);
  Tween::KillAll(this);
}

// A touch that stops a fast glide isn't a click: the player didn't aim at the content that is now under the finger.
void ScrollView::AtPotentialDrag(PointerEvent& event) {
  constexpr float minGlideSpeed = 300;  // units a second
  if (glm::length(std::exchange(velocity, Vector2(0))) > minGlideSpeed) event.eligibleForClick = false;
}

void ScrollView::AtBeginDrag(PointerEvent& event) {
  if (!content) return;
  StopGliding();
  dragging = true;
  finger = event.id;
  grabbed = Viewport().FromScreen(event.pressPosition);
  start = content->AnchoredPosition();
}

void ScrollView::AtDrag(PointerEvent& event) {
  if (!dragging || !content || event.id != finger) return;
  wasDragged = true;
  Vector2 to = start + Viewport().FromScreen(event.position) - grabbed;
  const Vector2 back = Beyond(to - content->AnchoredPosition()), room = Viewport().Size();
  to += back;
  if (movement == Movement::Elastic)  // the resistance grows with the distance
    for (int axis = 0; axis < 2; ++axis)
      if (back[axis] != 0 && room[axis] > 0)
        to[axis] -= Sign(back[axis]) * (1 - 1 / (std::abs(back[axis]) * .55f / room[axis] + 1)) * room[axis];
  MoveContent(to);
}

void ScrollView::AtPointerScroll(PointerEvent& event) {
  if (!content) return;
  StopGliding();
  const float aside = std::max(scrollStep, Viewport().Width() / 6);
  const Vector2 by = vertical ? Vector2(0, -event.scroll.y * scrollStep) : Vector2(event.ScrollAside() * aside, 0);
  MoveContent(content->AnchoredPosition() + by + Beyond(by));
}

void ScrollView::AfterFrame() {
  if (!content) return;
  const float delta = Clock::realDelta;
  const Vector2 now = content->AnchoredPosition();
  if (!std::exchange(hasBefore, true)) before = now;
  const bool isHeld = std::exchange(wasDragged, false) || dragging;
  if (delta > 0 && isHeld && inertia) {
    const Vector2 mean = Lerp(velocity, (now - before) / delta, delta * 10);
    for (int axis = 0; axis < 2; ++axis)
      if (dragging || std::abs(mean[axis]) > std::abs(velocity[axis])) velocity[axis] = mean[axis];
  }
  if (const Vector2 back = isHeld ? Vector2(0) : Beyond(); !isHeld && delta > 0 && (back != Vector2(0) || velocity != Vector2(0))) {
    Vector2 to = now;
    for (int axis = 0; axis < 2; ++axis) {
      if (movement == Movement::Elastic && back[axis] != 0) {
        to[axis] = SmoothDamp(now[axis], now[axis] + back[axis], velocity[axis], elasticity, delta);
        if (std::abs(velocity[axis]) < 1) {
          velocity[axis] = 0;
          to[axis] = now[axis] + back[axis];
        }
      } else if (inertia) {
        const float remainingShare = std::pow(deceleration, delta);
        to[axis] += velocity[axis] * (remainingShare - 1) / std::log(deceleration);  // the same distance at any frame rate
        velocity[axis] *= remainingShare;
        if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
      } else velocity[axis] = 0;
    }
    if (movement == Movement::Clamped) to += Beyond(to - now);
    MoveContent(to);
  }
  if (std::exchange(before, content->AnchoredPosition()) != content->AnchoredPosition()) onChange();
}

Vector2 ScrollView::NormalizedPosition() const {
  if (!content) return Vector2(0);
  const Box view = Viewport().Rect(), box = ContentBox();
  const Vector2 hidden = box.Size() - view.Size(), below = view.min - box.min;
  return {hidden.x > 0 ? below.x / hidden.x : 0, hidden.y > 0 ? below.y / hidden.y : 1};
}
void ScrollView::SetNormalizedPosition(Vector2 to) {
  if (!content) return;
  const Box view = Viewport().Rect(), box = ContentBox();
  const Vector2 hidden = glm::max(box.Size() - view.Size(), Vector2(0));
  const Vector2 by = view.min - hidden * to - box.min;
  MoveContent(content->AnchoredPosition() + by + Beyond(by));
}

}  // namespace engine
