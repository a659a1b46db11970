#include "toolkit/lists/LoopScroller.h"
#include "core/WrapIndex.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"

using namespace engine;

REGISTER(LoopScroller);

Static<bool> LoopScroller::blockChildsScrolling;

void LoopScroller::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(childsRectTransform);
  FIELD(opactiyChangeCurve);
  OPTIONAL(rtFallThrough);
}

// ---- the finger

static bool HasSeveralFingers() { return Input::Touches().size() > 1; }

void LoopScroller::AtBeginDrag(PointerEvent& event) {
  dragPointerId = event.id;
  if (HasSeveralFingers()) return;
  Begin(event);
  PropagateToOtherLoopScrollers(&LoopScroller::Begin, event);
}

void LoopScroller::AtDrag(PointerEvent& event) {
  if (event.id != dragPointerId || HasSeveralFingers()) return;
  Drag(event);
  // If the drag moves the scroll view around the list, linked lists must not receive it: they would move the scroll view again.
  if (!blockChildsScrolling) PropagateToOtherLoopScrollers(&LoopScroller::Drag, event);
}

void LoopScroller::AtEndDrag(PointerEvent& event) {
  dragPointerId.reset();
  if (HasSeveralFingers()) return;
  End(event);
  PropagateToOtherLoopScrollers(&LoopScroller::End, event);
}

void LoopScroller::LinkWithOtherLoopScroller(Ref<LoopScroller> other) {
  const bool isLinked = std::ranges::find(otherLoopScrollers, other) != otherLoopScrollers.end();
  if (!isLinked && other.Get() != this) otherLoopScrollers.push_back(other);
}

void LoopScroller::PropagateToOtherLoopScrollers(void (LoopScroller::*step)(PointerEvent&), PointerEvent& event) {
  for (auto& other : otherLoopScrollers)
    if (other) (other.Get()->*step)(event);
}

float LoopScroller::FingerOffset(const PointerEvent& event) const {
  return (event.position.x - fingerInitialPosition.x) / CanvasOf(*object)->ScaleFactor();
}

void LoopScroller::Begin(PointerEvent& event) {
  fingerInitialPosition = event.position;
  fingerPreviousPosition = event.position;
  blockChildsScrolling = false;
  firstDragFrame = 0;
  if (rtFallThrough) rtFallThrough->AtBeginDrag(event);
}

static void SetX(RectTransform& child, float x) { child.SetAnchoredPosition({x, child.AnchoredPosition().y}); }

void LoopScroller::Drag(PointerEvent& event) {
  const Vector2 moved = (event.position - fingerPreviousPosition) / CanvasOf(*object)->ScaleFactor();
  fingerPreviousPosition = event.position;
  // The second movement decides whether the finger drags this list or the scroll view around it.
  const bool isSecondMovement = firstDragFrame == 1;
  ++firstDragFrame;
  if (isSecondMovement && rtFallThrough) blockChildsScrolling = std::abs(moved.y) > std::abs(moved.x);

  if (blockChildsScrolling) {
    if (rtFallThrough) rtFallThrough->AtDrag(event);
    return;
  }

  dir = int(Sign(FingerOffset(event)));
  const float x = Child(0).AnchoredPosition().x + moved.x;
  SetX(Child(0), x);
  SetX(Child(dir), x - ChildWidth() * float(dir));  // the next child moves beside it
  UpdateOpacities();
}

void LoopScroller::End(PointerEvent& event) {
  if (rtFallThrough) rtFallThrough->AtEndDrag(event);
  const int direction = std::exchange(dir, 0);
  if (direction == 0) return;
  const float offset = ChildWidth() * float(direction);  // how far the children move in a full swipe
  const float minSwipe = ChildWidth() / 4;
  const bool isSwipe = !blockChildsScrolling && std::abs(FingerOffset(event)) > minSwipe;
  if (isSwipe) {  // moves on to the next child
    Snap(Child(0), offset);
    Snap(Child(direction), 0);
    focusedChildIndex = WrapIndex(focusedChildIndex + direction, int(childsRectTransform.size()));
  } else {  // moves back
    Snap(Child(0), 0);
    Snap(Child(direction), -offset);
  }
}

// ---- the children

RectTransform& LoopScroller::Child(int offset) const {
  return *childsRectTransform.at(size_t(WrapIndex(focusedChildIndex + offset, int(childsRectTransform.size()))));
}

void LoopScroller::Snap(RectTransform& child, float x) {
  constexpr float duration = .25f;  // s
  snapTween = Tween::AnchorMoveX(&child, x, duration)->OnUpdate(To<&LoopScroller::UpdateOpacities>(this));
}

void LoopScroller::UpdateOpacities() {
  for (auto& child : childsRectTransform)
    if (CanvasGroup* group = child->parts.group)
      group->SetAlpha(opactiyChangeCurve.Evaluate(std::abs(child->AnchoredPosition().x)));
}

// Moves the list back to the focused child when a second finger interrupts a swipe half-way.
void LoopScroller::EachFrame() {
  const bool isInterrupted = HasSeveralFingers() && dir != 0;
  if (!isInterrupted || snapTween) return;
  Snap(Child(0), 0);
  Snap(Child(dir), -ChildWidth() * float(dir));
}
