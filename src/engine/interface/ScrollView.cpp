#include "engine/interface/ScrollView.h"
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(ScrollView);

void ScrollView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(content);
  FIELD(horizontal);
  FIELD(vertical);
  FIELD(onChange);
}

// ---- position

Box ScrollView::ContentBox() const {
  const Box bounds = content->Rect();
  const Affine toScreen = content->ToScreen();
  const Vector2 a = rect.FromScreen(toScreen(bounds.min));
  const Vector2 b = rect.FromScreen(toScreen(bounds.max));
  return {glm::min(a, b), glm::max(a, b)};
}

// Example: the view reaches from 0 to 100, the content from -30 to 90. There is a gap of 10 at the maximum, so the result is 10.
float ScrollView::GapAlong(int axis, const Box& contentBox) const {
  const Box view = rect.Rect();
  // Content that is smaller than the view is aligned by its pivot, as if it had margins that fill the view.
  const float margins = std::max(0.f, view.Size()[axis] - contentBox.Size()[axis]);
  const float pivot = content->Pivot()[axis];
  const float contentMin = contentBox.min[axis] - margins * pivot;
  const float contentMax = contentBox.max[axis] + margins * (1 - pivot);

  constexpr float tolerance = .01f;  // units; smaller gaps come from rounding
  const float toMin = view.min[axis] - contentMin;
  const float toMax = view.max[axis] - contentMax;
  if (toMin < -tolerance) return toMin;  // there is a gap at the left or the bottom
  return toMax > tolerance ? toMax : 0;  // there is a gap at the right or the top, or none
}

Vector2 ScrollView::GapAfter(Vector2 movement) const {
  if (isEndless || !content) return Vector2(0);
  Box contentBox = ContentBox();
  contentBox.min += movement;
  contentBox.max += movement;
  return {horizontal ? GapAlong(horizontalAxis, contentBox) : 0, vertical ? GapAlong(verticalAxis, contentBox) : 0};
}

void ScrollView::MoveContent(Vector2 to) {
  const Vector2 position = content->AnchoredPosition();
  content->SetAnchoredPosition({horizontal ? to.x : position.x, vertical ? to.y : position.y});
}

void ScrollView::ScrollBy(Vector2 distance) { MoveContent(content->AnchoredPosition() + distance + GapAfter(distance)); }

Vector2 ScrollView::NormalizedPosition() const {
  if (!content) return Vector2(0);
  const Box view = rect.Rect();
  const Box contentBox = ContentBox();
  const Vector2 hidden = contentBox.Size() - view.Size();
  const Vector2 hiddenBefore = view.min - contentBox.min;  // at the left and the bottom
  // If all of the content is visible, it counts as scrolled to the start: 0 is the left end, 1 the top.
  return {hidden.x > 0 ? hiddenBefore.x / hidden.x : 0, hidden.y > 0 ? hiddenBefore.y / hidden.y : 1};
}

void ScrollView::SetNormalizedPosition(Vector2 to) {
  if (!content) return;
  const Box view = rect.Rect();
  const Box contentBox = ContentBox();
  const Vector2 hidden = glm::max(contentBox.Size() - view.Size(), Vector2(0));
  ScrollBy(view.min - hidden * to - contentBox.min);
}

// ---- dragging and the wheel

// A touch that stops a fast glide isn't a click: the player didn't aim at the content that is now under the finger.
void ScrollView::AtPotentialDrag(PointerEvent& event) {
  constexpr float minGlideSpeed = 300;  // units per second
  if (glm::length(velocity) > minGlideSpeed) event.eligibleForClick = false;
  velocity = Vector2(0);
}

void ScrollView::AtBeginDrag(PointerEvent& event) {
  if (!content) return;
  StopAnimations();
  drag = {.pointerId = event.id, .start = rect.FromScreen(event.pressPosition), .contentStart = content->AnchoredPosition()};
}

// Returns the distance by which the content is shown beyond its end after the finger has moved by `dragged`. The further the finger
// moves, the less the content follows. The result is always less than the size of the view.
static float ElasticOvershoot(float dragged, float viewSize) {
  if (viewSize <= 0) return 0;
  constexpr float compliance = .55f;  // share of the finger's movement that the content follows at first
  return Sign(dragged) * ((1 - 1 / (std::abs(dragged) * compliance / viewSize + 1)) * viewSize);
}

void ScrollView::AtDrag(PointerEvent& event) {
  if (!drag || !content || event.id != drag->pointerId) return;
  wasDragged = true;
  const Vector2 underFinger = drag->contentStart + rect.FromScreen(event.position) - drag->start;
  const Vector2 gap = GapAfter(underFinger - content->AnchoredPosition());
  const Vector2 withoutGap = underFinger + gap;
  const Vector2 overshoot(ElasticOvershoot(-gap.x, rect.Width()), ElasticOvershoot(-gap.y, rect.Height()));
  MoveContent(withoutGap + overshoot);
}

void ScrollView::AtEndDrag(PointerEvent& event) {
  if (drag && drag->pointerId == event.id) EndDrag();
}

void ScrollView::AtPointerScroll(PointerEvent& event) {
  if (!content) return;
  StopAnimations();
  if (vertical) return ScrollBy({0, -event.scroll.y * scrollStep});  // turning the wheel up moves the content down
  const float horizontalStep = std::max(scrollStep, rect.Width() / 6);
  ScrollBy({event.HorizontalScroll() * horizontalStep, 0});
}

// ---- motion without a finger

void ScrollView::StopMovement() {
  velocity = Vector2(0);
  StopAnimations();
}

void ScrollView::StopAnimations() {
  Tween::KillAll(content);
  Tween::KillAll(this);
}

void ScrollView::AtDisable() {
  EndDrag();
  velocity = Vector2(0);
}

void ScrollView::AfterFrame() {
  if (!content) return;
  const Vector2 position = content->AnchoredPosition();
  if (!lastPosition) lastPosition = position;
  const bool isHeld = wasDragged || drag;
  wasDragged = false;
  if (const float delta = Clock::realDelta; delta > 0) {
    if (isHeld) UpdateVelocity((position - *lastPosition) / delta, delta);
    else Glide(delta);
  }

  const Vector2 newPosition = content->AnchoredPosition();
  if (newPosition == *lastPosition) return;
  lastPosition = newPosition;
  onChange();
}

// Smooths the velocity. In the frame in which the finger is lifted, it only increases, since the finger has moved for just a part
// of that frame.
void ScrollView::UpdateVelocity(Vector2 current, float delta) {
  constexpr float smoothingRate = 10;  // per second
  const Vector2 average = Lerp(velocity, current, delta * smoothingRate);
  for (const int axis : {horizontalAxis, verticalAxis})
    if (drag || std::abs(average[axis]) > std::abs(velocity[axis])) velocity[axis] = average[axis];
}

// Both functions return the next position of released content along an axis, and change its speed. Slow content stops.
static constexpr float restingSpeed = 1;  // units per second

static float SpringBack(float position, float end, float& speed, float delta) {
  constexpr float duration = .1f;  // s, roughly
  const float next = SmoothDamp(position, end, speed, duration, delta);
  if (std::abs(speed) >= restingSpeed) return next;
  speed = 0;
  return end;
}

static float GlideOn(float position, float& speed, float delta) {
  constexpr float leftAfterSecond = .135f;  // share of the speed
  const float left = std::pow(leftAfterSecond, delta);
  // The integral of the decreasing speed over the frame, so that the content glides equally far at any frame rate.
  const float distance = speed * ((left - 1) / std::log(leftAfterSecond));
  speed *= left;
  if (std::abs(speed) < restingSpeed) speed = 0;
  return position + distance;
}

void ScrollView::Glide(float delta) {
  const Vector2 gap = GapAfter(Vector2(0));
  if (gap == Vector2(0) && velocity == Vector2(0)) return;
  Vector2 position = content->AnchoredPosition();
  for (const int axis : {horizontalAxis, verticalAxis}) {
    const float end = position[axis] + gap[axis];
    const bool isBeyondEnd = gap[axis] != 0;
    position[axis] =
        isBeyondEnd ? SpringBack(position[axis], end, velocity[axis], delta) : GlideOn(position[axis], velocity[axis], delta);
  }
  MoveContent(position);
}

}  // namespace engine
