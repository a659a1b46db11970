#include "toolkit/lists/LoopScroller.h"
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
  const int count = int(childsRectTransform.size());
  return *childsRectTransform.at(size_t((focusedChildIndex + offset + count) % count));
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
  if (state == FingerState::Down || !blockChildsScrolling)
    for (auto& other : otherLoopScrollers)
      if (other && other != Ref(this)) handle(*other);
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
  // The second movement decides whether this drag belongs to the scroll view around the list.
  if (firstDragFrame == 1 && rtFallThrough) blockChildsScrolling = std::abs(moved.y) > std::abs(moved.x);
  ++firstDragFrame;
  fingerPreviousPosition = event.position;
  if (blockChildsScrolling) {
    if (rtFallThrough) rtFallThrough->AtDrag(event);
    return;
  }
  dir = int(Sign(FingerOffset(event)));
  const float x = Child(0).AnchoredPosition().x + moved.x;
  SetX(Child(0), x);
  SetX(Child(dir), x - ChildWidth() * float(dir));
  UpdateOpacities();
}

void LoopScroller::End(PointerEvent& event) {
  if (rtFallThrough) rtFallThrough->AtEndDrag(event);
  if (!blockChildsScrolling && dir != 0) {
    const float width = ChildWidth(), offset = width * float(dir);
    RectTransform &current = Child(0), &next = Child(dir);
    const bool isSwipe = std::abs(FingerOffset(event)) > width / 4;
    Snap(current, isSwipe ? offset : 0);
    Snap(next, isSwipe ? 0 : -offset);
    const int childCount = int(childsRectTransform.size());
    if (isSwipe) focusedChildIndex = (focusedChildIndex + dir + childCount) % childCount;
  }
  dir = 0;
}

void LoopScroller::Snap(RectTransform& child, float x) {
  snapTween = Tween::AnchorMoveX(&child, x, .25f)->OnUpdate(To<&LoopScroller::UpdateOpacities>(this));
}

// Returns to the focused child when a second finger interrupts a swipe half-way.
void LoopScroller::EachFrame() {
  const bool isInterrupted = Input::Touches().size() > 1 && dir != 0;
  if (!isInterrupted || snapTween || Clock::frame % 5 != 0) return;
  Snap(Child(0), 0);
  Snap(Child(dir), -ChildWidth() * float(dir));
}
