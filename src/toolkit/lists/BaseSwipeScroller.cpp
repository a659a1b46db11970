/*
 * Moves a list one entry at a time, by swipe, mouse wheel or call. targetIndex is the entry to
 * rest on; MoveFocus changes it together with targetScroll, and EachFrame moves the content there
 * through focusScroll unless a drag is going on. A drag moves the content directly, and AtEndDrag
 * hands its position back to focusScroll. inputFallthroughScroller, if set, receives the same drag
 * until the first clear movement decides which of the two goes on. Entries are mapped to items by
 * remainder, so a few items can serve many entries.
 */
#include "toolkit/lists/BaseSwipeScroller.h"
#include <cmath>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/interface/ScrollView.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

void BaseSwipeScroller::Declare(Declaration& d) {
  BaseScroller::Declare(d);
  FIELD(horizontal);
  FIELD(vertical);
  FIELD(contents);
  OPTIONAL(inputFallthroughScroller);
}

void BaseSwipeScroller::AtCreation() { UIScreenManager::LanguageChanged.Add<&BaseScroller::ForceRefreshData>(this); }

void BaseSwipeScroller::AtEnable() {
  BaseScroller::AtEnable();
  ResponsiveOrientationTrigger::OnChanged.Add<&BaseSwipeScroller::TriggerResponse>(this);
}
void BaseSwipeScroller::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&BaseSwipeScroller::TriggerResponse>(this); }
void BaseSwipeScroller::TriggerResponse(bool) { onFocusedItemChanged(); }  // its listeners also adapt to the new size of the items

void BaseSwipeScroller::OnDataSet() {
  BaseScroller::OnDataSet();
  RecalcContentsSize();
  for (size_t i = 0; i < items.size(); ++i) SetPosition(items[i], int(i));
  if (!data.empty()) return InstantFocusOnItem(0);
  // Only the item is told, through ItemFor, as data no longer has the old entry.
  if (targetIndex) OnItemFocusLost(*targetIndex);
  targetIndex.reset();
}

// ---- the focus

Ref<BaseScrollerItem> BaseSwipeScroller::ItemFor(int index) const {
  // With 5 items, entry 7 belongs to item 2.
  return items.empty() ? nullptr : items[size_t(index) % items.size()];
}
Ref<BaseScrollerItem> BaseSwipeScroller::GetFocusedItem() const { return targetIndex ? ItemFor(*targetIndex) : nullptr; }

void BaseSwipeScroller::SetScrollTarget(int newIndex) {
  // Indices beyond the list are ignored, so a swipe past an end turns no page.
  if (HasEntry(newIndex) && newIndex != targetIndex) MoveFocus(newIndex);
}

void BaseSwipeScroller::InstantFocusOnItem(int index) {
  if (!HasEntry(index)) return;
  // With focusScroll already at the target, EachFrame has nothing left to animate.
  focusScroll = PositionOf(index);
  contents->SetAnchoredPosition(focusScroll);
  MoveFocus(index);
}

void BaseSwipeScroller::MoveFocus(int index) {
  if (targetIndex) OnItemFocusLost(*targetIndex);
  OnItemFocused(index);
  // Set after the callbacks, so GetFocusedItem still returns the former item while they run.
  targetIndex = index;
  targetScroll = PositionOf(index);
}

void BaseSwipeScroller::OnItemFocused(int index) {
  if (const auto item = ItemFor(index)) item->OnFocused();
  onItemFocussedCallback(data[size_t(index)]);
}
void BaseSwipeScroller::OnItemFocusLost(int index) {
  if (const auto item = ItemFor(index)) item->OnFocusLost();
}

// ---- movement

Vector2 BaseSwipeScroller::PositionOf(int index) const {
  // The content moves left in a row and up in a column: with a step of 110, entry 2 is at x = -220
  // or y = 220.
  const Vector2 offset = ItemStep() * float(index);
  return {horizontal ? -offset.x : 0, vertical ? offset.y : 0};
}

float BaseSwipeScroller::TowardsEnd(Vector2 movement) const { return horizontal ? -movement.x : movement.y; }

int BaseSwipeScroller::IndexInMiddle() const {
  const float step = horizontal ? ItemStep().x : ItemStep().y;
  // With a step of 110, a scroll of 50 gives 105 / 110, so entry 0, and 60 gives 115 / 110, so
  // entry 1.
  return IndexAt(TowardsEnd(contents->AnchoredPosition()) + step / 2, step);  // rounded to the nearest entry
}

void BaseSwipeScroller::MoveTowardsTarget() {
  constexpr float tolerance = .01f;  // units
  constexpr float smoothTime = .1f;  // s; see SmoothDamp
  const Vector2 remaining = glm::abs(focusScroll - targetScroll);
  if (std::max(remaining.x, remaining.y) <= tolerance) return;
  // vel carries the speed from frame to frame, so a new target bends the movement instead of
  // restarting it.
  for (int axis = 0; axis < 2; ++axis)
    focusScroll[axis] = SmoothDamp(focusScroll[axis], targetScroll[axis], vel[axis], smoothTime, Clock::delta);
  contents->SetAnchoredPosition(focusScroll);
}

void BaseSwipeScroller::EachFrame() {
  if (data.empty()) return;
  if (!dragging) MoveTowardsTarget();

  const int previousIndex = std::exchange(currentScrollIndex, IndexInMiddle());
  // The target gets the focus again in each frame until it arrives. So an item's animation begins when the player can see it.
  // While a finger pulls the list beyond its last entry, the target has already arrived.
  if (HasEntry(currentScrollIndex) && currentScrollIndex != targetIndex) MoveFocus(targetIndex.value());
  if (currentScrollIndex != previousIndex) onFocusedItemChanged();
}

// ---- dragging

void BaseSwipeScroller::AtBeginDrag(PointerEvent& event) {
  dragPointerId = event.id;
  firstMovement.reset();
  if (inputFallthroughScroller) inputFallthroughScroller->AtBeginDrag(event);
  if (ScrollingBlocked() || data.size() < 2) return;
  dragging = true;
  // Lets AtEndDrag notice that something else changed the target during the drag.
  dragStartIndex = targetIndex;
}

void BaseSwipeScroller::AtDrag(PointerEvent& event) {
  if (event.id != dragPointerId) return;
  if (inputFallthroughScroller) {
    inputFallthroughScroller->AtDrag(event);
    ProcessOneDirectionalBlock(event.delta);
  }
  if (!dragging || prioritizingFallthroughScoller || ScrollingBlocked()) return;
  Vector2 movement(horizontal ? event.delta.x : 0, vertical ? event.delta.y : 0);
  if (HasReachedLimit(movement)) movement /= 3.f;  // beyond an end, the content follows the finger more slowly
  contents->Translate(Vector3(movement, 0));
}

// Decides by the first movement of a drag whether it moves this list or the scroll view around it.
void BaseSwipeScroller::ProcessOneDirectionalBlock(Vector2 dragDelta) {
  constexpr float minMovement = 1;  // pixels
  if (!firstMovement) {
    const bool hasMoved = std::max(std::abs(dragDelta.x), std::abs(dragDelta.y)) > minMovement;
    // The decision falls on the next event; until then, both lists can follow the finger.
    if (hasMoved) firstMovement = dragDelta;
    return;
  }
  const bool isHorizontal = std::abs(firstMovement->x) > std::abs(firstMovement->y);
  if (isHorizontal == horizontal) inputFallthroughScroller->SetEnabled(false);
  else prioritizingFallthroughScoller = true;
}

bool BaseSwipeScroller::HasReachedLimit(Vector2 movement) const {
  const float scrolled = TowardsEnd(contents->AnchoredPosition());
  const bool leadsToStart = TowardsEnd(movement) < 0;
  if (leadsToStart) return targetIndex == 0 && scrolled < 0;
  const int last = int(data.size()) - 1;
  // With 3 entries, a step of 110 and endsPadding 5, the content slows down once it is beyond 220
  // + 5 units.
  return targetIndex == last && scrolled > TowardsEnd(PositionOf(last)) + endsPadding;
}

void BaseSwipeScroller::AtEndDrag(PointerEvent& event) {
  dragPointerId.reset();
  if (inputFallthroughScroller) {
    inputFallthroughScroller->SetEnabled(true);
    inputFallthroughScroller->AtEndDrag(event);
  }
  const bool wasOuterDrag = std::exchange(prioritizingFallthroughScoller, false);
  dragging = false;
  // The animation goes on from where the finger left the content; from the old focusScroll, the
  // content would jump.
  focusScroll = contents->AnchoredPosition();
  if (ScrollingBlocked()) return;

  constexpr float minSwipe = 20;  // pixels
  const float swipe = TowardsEnd(event.position - event.pressPosition);
  const bool turnsPage = !wasOuterDrag && dragStartIndex == targetIndex && std::abs(swipe) > minSwipe;
  // A finger that moved 50 pixels to the left in a row gives a swipe of 50, so the next entry; a
  // longer swipe doesn't turn more pages. If no page is turned, EachFrame returns the content to
  // the target.
  if (turnsPage) SetScrollTarget(CurrentIndex() + (swipe > 0 ? 1 : -1));
  onDragEndCallback();
}

// ---- the mouse wheel

// If this list is horizontal, vertical scrolling moves the scroll view around it instead.
void BaseSwipeScroller::AtPointerScroll(PointerEvent& event) {
  const Ref<ScrollView> outerScroller = object->Get<ScrollView>(Scope::Ancestors);
  const bool isUpOrDown = std::abs(event.scroll.y) > std::abs(event.scroll.x);
  if (horizontal && isUpOrDown && outerScroller && outerScroller->IsEnabled() && outerScroller->IsVertical())
    return outerScroller->AtPointerScroll(event);

  constexpr double gestureTimeout = .3;  // s after which a new gesture begins
  constexpr double pageCooldown = .25;   // minimum s between two pages
  if (Clock::realTime - lastWheelTime > gestureTimeout) wheelNotches = 0;
  lastWheelTime = Clock::realTime;
  // Small movements add up until they make a whole notch: three of -0.4 give 1.2 and turn one page
  // forward.
  wheelNotches -= horizontal ? event.HorizontalScroll() : event.scroll.y;

  const bool isCoolingDown = Clock::realTime - lastWheelTurnTime < pageCooldown;
  // The sum is kept during the cooldown, so the first event after it can turn the page at once.
  if (std::abs(wheelNotches) < 1 || isCoolingDown || ScrollingBlocked() || dragging) return;
  const int step = wheelNotches > 0 ? 1 : -1;
  wheelNotches = 0;
  lastWheelTurnTime = Clock::realTime;
  SetScrollTarget(CurrentIndex() + step);
}
