#include "engine/interface/ScrollView.h"
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(ScrollView);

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
  const Affine toScreen = content->ToScreen();
  const Vector2 a = view.FromScreen(toScreen(bounds.min)), b = view.FromScreen(toScreen(bounds.max));
  return {glm::min(a, b), glm::max(a, b)};
}

// Returns how far the content has to move to close a gap at its end. Example: the view reaches from 0 to 100, the content from -30
// to 90. There is a gap of 10 at the maximum, so the result is 10.
float ScrollView::GapAlong(int axis, const Box& contentBox) const {
  const Box view = Viewport().Rect();
  // Content that is smaller than the view is aligned by its pivot, as if it had margins that fill the view.
  const float margins = std::max(0.f, view.Size()[axis] - contentBox.Size()[axis]);
  const float pivot = content->Pivot()[axis];
  const float contentMin = contentBox.min[axis] - margins * pivot;
  const float contentMax = contentBox.max[axis] + margins * (1 - pivot);
  const float toMin = view.min[axis] - contentMin;  // below 0: there is a gap at the left or the bottom
  const float toMax = view.max[axis] - contentMax;  // above 0: there is a gap at the right or the top
  constexpr float tolerance = .01f;                 // units; smaller gaps come from rounding
  // A gap at the left or the top is closed first, since lists begin there.
  const bool isHorizontal = axis == 0;
  if (isHorizontal && toMin < -tolerance) return toMin;
  if (!isHorizontal && toMax > tolerance) return toMax;
  const float gapAtEnd = isHorizontal ? std::max(0.f, toMax) : std::min(0.f, toMin);
  return std::abs(gapAtEnd) < tolerance ? 0 : gapAtEnd;
}

Vector2 ScrollView::WayBack(Vector2 moved) const {
  if (movement == Movement::Unrestricted || !content) return Vector2(0);
  Box contentBox = ContentBox();
  contentBox.min += moved;
  contentBox.max += moved;
  return {horizontal ? GapAlong(0, contentBox) : 0, vertical ? GapAlong(1, contentBox) : 0};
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
  drag = {event.id, Viewport().FromScreen(event.pressPosition), content->AnchoredPosition()};
}

// The further the content is beyond its end, the less it follows the finger. Returns the distance at which it is shown; that never
// reaches the size of the view.
static float ElasticOvershoot(float overshoot, float viewSize) {
  constexpr float compliance = .55f;  // share of the finger's movement that the content follows at first
  return (1 - 1 / (overshoot * compliance / viewSize + 1)) * viewSize;
}

void ScrollView::AtDrag(PointerEvent& event) {
  if (!drag || !content || event.id != drag->pointerId) return;
  wasDragged = true;
  const Vector2 underFinger = drag->contentStart + Viewport().FromScreen(event.position) - drag->start;
  const Vector2 wayBack = WayBack(underFinger - content->AnchoredPosition());
  const Vector2 atEnd = underFinger + wayBack;  // underFinger, but not beyond the content's ends
  Vector2 overshoot(0);                         // how far an elastic content moves beyond its end: less than the finger
  if (movement == Movement::Elastic)
    for (int axis = 0; axis < 2; ++axis)
      if (const float viewSize = Viewport().Size()[axis]; wayBack[axis] != 0 && viewSize > 0)
        overshoot[axis] = -Sign(wayBack[axis]) * ElasticOvershoot(std::abs(wayBack[axis]), viewSize);
  MoveContent(atEnd + overshoot);
}

void ScrollView::AtPointerScroll(PointerEvent& event) {
  if (!content) return;
  StopAnimations();
  const float sidewaysStep = std::max(scrollStep, Viewport().Width() / 6);
  // Turning the wheel up shows what is above, so the content moves down.
  const Vector2 way = vertical ? Vector2(0, -event.scroll.y * scrollStep) : Vector2(event.HorizontalScroll() * sidewaysStep, 0);
  MoveContent(content->AnchoredPosition() + way + WayBack(way));
}

void ScrollView::AfterFrame() {
  if (!content) return;
  const float delta = Clock::realDelta;
  const Vector2 position = content->AnchoredPosition();
  if (!lastPosition) lastPosition = position;
  const bool isHeld = wasDragged || drag;
  wasDragged = false;
  if (delta > 0 && isHeld && inertia) UpdateVelocity((position - *lastPosition) / delta, delta);
  if (delta > 0 && !isHeld) Glide(delta);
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
  for (int axis = 0; axis < 2; ++axis)
    if (drag || std::abs(average[axis]) > std::abs(velocity[axis])) velocity[axis] = average[axis];
}

// Lets the released content glide on, or spring back from beyond its end.
void ScrollView::Glide(float delta) {
  const Vector2 wayBack = WayBack(), position = content->AnchoredPosition();
  if (wayBack == Vector2(0) && velocity == Vector2(0)) return;
  Vector2 to = position;
  constexpr float restingSpeed = 1;  // units per second
  for (int axis = 0; axis < 2; ++axis) {
    if (movement == Movement::Elastic && wayBack[axis] != 0) {
      to[axis] = SmoothDamp(position[axis], position[axis] + wayBack[axis], velocity[axis], elasticity, delta);
      if (std::abs(velocity[axis]) < restingSpeed) {
        velocity[axis] = 0;
        to[axis] = position[axis] + wayBack[axis];
      }
    } else if (inertia) {
      const float remainingFraction = std::pow(deceleration, delta);
      // The integral of the decreasing velocity over the frame, so that it glides equally far at any frame rate.
      const bool slowsDown = deceleration < 1;
      to[axis] += velocity[axis] * (slowsDown ? (remainingFraction - 1) / std::log(deceleration) : delta);
      velocity[axis] *= remainingFraction;
      if (std::abs(velocity[axis]) < restingSpeed) velocity[axis] = 0;
    } else velocity[axis] = 0;
  }
  if (movement == Movement::Clamped) to += WayBack(to - position);
  MoveContent(to);
}

Vector2 ScrollView::NormalizedPosition() const {
  if (!content) return Vector2(0);
  const Box view = Viewport().Rect(), contentBox = ContentBox();
  const Vector2 hidden = contentBox.Size() - view.Size(), below = view.min - contentBox.min;
  // If all of the content is visible, it counts as scrolled to the start: 0 is the left end, 1 the top.
  return {hidden.x > 0 ? below.x / hidden.x : 0, hidden.y > 0 ? below.y / hidden.y : 1};
}

void ScrollView::SetNormalizedPosition(Vector2 to) {
  if (!content) return;
  const Box view = Viewport().Rect(), contentBox = ContentBox();
  const Vector2 hidden = glm::max(contentBox.Size() - view.Size(), Vector2(0));
  const Vector2 way = view.min - hidden * to - contentBox.min;
  MoveContent(content->AnchoredPosition() + way + WayBack(way));
}

}  // namespace engine
