#include "toolkit/lists/LoopScroller.h"
#include "core/WrapIndex.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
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

void LoopScroller::LinkWithOtherLoopScroller(Ref<LoopScroller> other) {
  if (std::ranges::find(otherLoopScrollers, other) == otherLoopScrollers.end()) otherLoopScrollers.push_back(other);
}

RectTransform& LoopScroller::Child(int offset) const {
  return *childsRectTransform.at(size_t(WrapIndex(focusedChildIndex + offset, int(childsRectTransform.size()))));
}
static void SetX(RectTransform& child, float x) { child.SetAnchoredPosition({x, child.AnchoredPosition().y}); }

void LoopScroller::UpdateOpacities() {
  for (auto& child : childsRectTransform)
    if (CanvasGroup* group = child->parts.group)
      group->SetAlpha(opactiyChangeCurve.Evaluate(std::abs(child->AnchoredPosition().x)));
}

// ---- the finger

void LoopScroller::AtBeginDrag(PointerEvent& event) {
  dragPointerId = event.id;
  HandleDrag(FingerState::Down, event);
}
void LoopScroller::AtDrag(PointerEvent& event) {
  if (event.id == dragPointerId) HandleDrag(FingerState::Drag, event);
}
void LoopScroller::AtEndDrag(PointerEvent& event) {
  dragPointerId.reset();
  HandleDrag(FingerState::Up, event);
}

void LoopScroller::HandleDrag(FingerState state, PointerEvent& event) {
  if (Input::Touches().size() > 1) return;
  auto handle = [&](LoopScroller& scroller) {
    if (state == FingerState::Down) scroller.Begin(event);
    else if (state == FingerState::Drag) scroller.Drag(event);
    else scroller.End(event);
  };
  handle(*this);
  // Linked scrollers follow this one, unless the drag moves the scroll view around the list: each scroller would move that view
  // again.
  if (state == FingerState::Drag && blockChildsScrolling) return;
  for (auto& other : otherLoopScrollers)
    if (other && other.Get() != this) handle(*other);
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

void LoopScroller::Drag(PointerEvent& event) {
  const Vector2 moved = (event.position - fingerPreviousPosition) / CanvasOf(*object)->ScaleFactor();
  // The second movement decides whether the finger drags this list or the scroll view around it.
  const bool isSecondMovement = firstDragFrame == 1;
  if (isSecondMovement && rtFallThrough) blockChildsScrolling = std::abs(moved.y) > std::abs(moved.x);
  ++firstDragFrame;
  fingerPreviousPosition = event.position;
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

void LoopScroller::Snap(RectTransform& child, float x) {
  constexpr float duration = .25f;  // s
  snapTween = Tween::AnchorMoveX(&child, x, duration)->OnUpdate(To<&LoopScroller::UpdateOpacities>(this));
}

// Moves the list back to the focused child when a second finger interrupts a swipe half-way.
void LoopScroller::EachFrame() {
  const bool isInterrupted = Input::Touches().size() > 1 && dir != 0;
  if (!isInterrupted || snapTween) return;
  Snap(Child(0), 0);
  Snap(Child(dir), -ChildWidth() * float(dir));
}
