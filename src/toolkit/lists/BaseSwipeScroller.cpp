#include "toolkit/lists/BaseSwipeScroller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

void BaseSwipeScroller::Declare(Declaration& d) {
  BaseScroller::Declare(d);
  FIELD(horizontal);
  FIELD(vertical);
  FIELD(contents);
  OPTIONAL(inputFallthroughScroller);
}

void BaseSwipeScroller::CreateItems() {
  BaseScroller::CreateItems();
  if (targetIndex == 0) PositionItems();  // later, recycled items stand at the places of other entries
  RecalcContentsSize();
}
void BaseSwipeScroller::AtEnable() {
  BaseScroller::AtEnable();
  if (ResetScrollOnEnable) ForceRefreshScroll();
  ResponsiveOrientationTrigger::OnChanged.Add<&BaseSwipeScroller::TriggerResponse>(this);
}
void BaseSwipeScroller::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&BaseSwipeScroller::TriggerResponse>(this); }
void BaseSwipeScroller::TriggerResponse(bool) { onFocusedItemChanged(); }  // its listeners also adapt to the new size of the items

void BaseSwipeScroller::OnDataSet() {
  BaseScroller::OnDataSet();
  PositionItems();  // new items may have been created
  InstantFocusOnItem(0);
}
void BaseSwipeScroller::PositionItems() {
  for (size_t i = 0; i < items.size(); ++i) SetPosition(items[i], int(i));
}

// ---- target

Ref<BaseScrollerItem> BaseSwipeScroller::ItemFor(int index) const {
  return index < 0 || items.empty() ? nullptr : items[size_t(index) % items.size()];
}
Ref<BaseScrollerItem> BaseSwipeScroller::GetFocusedItem() { return scrollIndex ? ItemFor(*scrollIndex) : nullptr; }

Vector2 BaseSwipeScroller::PositionOf(int index) const {
  const Vector2 offset = ItemStep() * float(index);
  return {horizontal ? -offset.x : 0, vertical ? offset.y : 0};
}

void BaseSwipeScroller::SetScrollTarget(int newIndex) {
  if (newIndex < 0 || newIndex >= int(data.size()) || newIndex == targetIndex) return;
  if (scrollIndex) OnItemFocusLost(*scrollIndex);
  OnItemFocused(newIndex, /*sendSelectedCallback=*/true);
  targetIndex = newIndex;
  scrollIndex = newIndex;
  targetScroll = PositionOf(newIndex);
}
void BaseSwipeScroller::ForceRefreshScroll() {
  targetIndex.reset();
  scrollIndex.reset();
  SetScrollTarget(0);  // if there are no entries yet, EachFrame does this later
}
void BaseSwipeScroller::InstantFocusOnItem(int index) {
  focusScroll = PositionOf(index);
  if (contents) contents->SetAnchoredPosition(focusScroll);
  targetIndex.reset();  // so that SetScrollTarget updates the focus even if this entry is the target already
  SetScrollTarget(index);
}

void BaseSwipeScroller::OnItemFocused(int index, bool sendSelectedCallback) {
  if (index < 0 || index >= int(data.size())) return;
  if (auto item = ItemFor(index)) item->OnFocused();
  if (sendSelectedCallback) onItemFocussedCallback(data[size_t(index)]);
}
void BaseSwipeScroller::OnItemFocusLost(int index) {
  if (auto item = ItemFor(index)) item->OnFocusLost();
}

// ---- movement

float BaseSwipeScroller::TowardsEnd(Vector2 movement) const {
  if (horizontal) return -movement.x;
  return vertical ? movement.y : 0;
}

int BaseSwipeScroller::IndexInMiddle() const {
  if (!horizontal && !vertical) return -1;
  const float step = horizontal ? ItemStep().x : ItemStep().y;
  return IndexAt(TowardsEnd(contents->AnchoredPosition()) + step / 2, step);  // rounded to the nearest entry
}

void BaseSwipeScroller::MoveTowardsTarget() {
  constexpr float tolerance = .01f;  // units
  constexpr float smoothTime = .1f;  // s; see SmoothDamp
  const Vector2 remaining = glm::abs(focusScroll - targetScroll);
  if (std::max(remaining.x, remaining.y) <= tolerance) return;
  for (int axis = 0; axis < 2; ++axis)
    focusScroll[axis] = SmoothDamp(focusScroll[axis], targetScroll[axis], vel[axis], smoothTime, Clock::delta);
  contents->SetAnchoredPosition(focusScroll);
}

void BaseSwipeScroller::EachFrame() {
  if (data.empty() || !contents) return;
  if (!dragging) MoveTowardsTarget();
  if (!scrollIndex) {  // the list has just got its first entries
    scrollIndex = 0;
    return SetScrollTarget(0);
  }

  const int previousIndex = std::exchange(currentScrollIndex, IndexInMiddle());
  const bool isAtEntry = currentScrollIndex >= 0 && currentScrollIndex < int(data.size());
  if (isAtEntry && currentScrollIndex != scrollIndex) {
    // Another entry has reached the middle. If the list is moving to a target, that stays the target, so that a swipe turns a
    // single page. Otherwise, the entry in the middle becomes the target. In both cases, SetScrollTarget sends the events again.
    scrollIndex = targetIndex.value_or(currentScrollIndex);
    targetIndex.reset();
    SetScrollTarget(*scrollIndex);
  }
  if (currentScrollIndex != previousIndex) onFocusedItemChanged();
}

// ---- dragging

void BaseSwipeScroller::AtBeginDrag(PointerEvent& event) {
  dragPointerId = event.id;
  if (inputFallthroughScroller) {
    inputFallthroughScroller->AtBeginDrag(event);
    frameIndex = 0;
    fingerDeltaSum = Vector2(0);
  }
  if (ScrollingBlocked() || data.size() < 2) return;
  dragging = true;
  dragStartIndex = scrollIndex;
}

void BaseSwipeScroller::AtDrag(PointerEvent& event) {
  if (event.id != dragPointerId) return;
  if (inputFallthroughScroller) {
    inputFallthroughScroller->AtDrag(event);
    ProcessOneDirectionalBlock(event.delta);
  }
  if (ScrollingBlocked() || !dragging || !contents) return;
  frameDragAmount = {horizontal ? event.delta.x : 0, vertical ? event.delta.y : 0};
  if (HasReachedLimit()) frameDragAmount /= 3.f;  // beyond an end, the content follows the finger more slowly
  contents->Translate(Vector3(frameDragAmount, 0));
}

// Decides by the first movement of a drag whether this list or the scroll view around it moves, and blocks the other one.
void BaseSwipeScroller::ProcessOneDirectionalBlock(Vector2 dragDelta) {
  constexpr int framesUsedToBlock = 1;  // number of movements that decide
  if (frameIndex < framesUsedToBlock) {
    const bool hasMoved = std::max(std::abs(dragDelta.x), std::abs(dragDelta.y)) > 1;  // pixel
    if (!hasMoved) return;
    fingerDeltaSum += dragDelta;
    ++frameIndex;
    return;
  }
  const bool isAlongList = IsDragHorizontal() == horizontal;
  if (isAlongList) return inputFallthroughScroller->SetEnabled(false);
  prioritizingFallthroughScoller = true;
  BlockAllScrolling(true);
}

void BaseSwipeScroller::AtEndDrag(PointerEvent& event) {
  dragPointerId.reset();
  const bool wasOuterDrag = std::exchange(prioritizingFallthroughScoller, false);
  if (inputFallthroughScroller) {
    inputFallthroughScroller->SetEnabled(true);
    inputFallthroughScroller->AtEndDrag(event);
    if (wasOuterDrag) BlockAllScrolling(false);
  }
  dragging = false;
  if (contents) focusScroll = contents->AnchoredPosition();
  if (ScrollingBlocked()) return;

  constexpr float minSwipe = 20;  // minimum length of a swipe in pixels
  const float swipe = TowardsEnd(event.position - event.pressPosition);
  const bool turnsPage = !wasOuterDrag && dragStartIndex == scrollIndex && std::abs(swipe) > minSwipe;
  if (turnsPage) SetScrollTarget(CurrentIndex() + (swipe > 0 ? 1 : -1));
  onDragEndCallback();
}

// Turns pages with the mouse wheel. If this list is horizontal, vertical scrolling moves the scroll view around it instead.
void BaseSwipeScroller::AtPointerScroll(PointerEvent& event) {
  const Ref<ScrollView> outerScroller = object->Get<ScrollView>(Scope::Ancestors);
  const bool isUpOrDown = std::abs(event.scroll.y) > std::abs(event.scroll.x);
  if (horizontal && isUpOrDown && outerScroller && outerScroller->IsEnabled() && outerScroller->IsVertical())
    return outerScroller->AtPointerScroll(event);

  constexpr double gestureTimeout = .3;  // s after which a new gesture begins
  constexpr double pageCooldown = .25;   // minimum s between two pages
  if (Clock::realTime - lastWheelTime > gestureTimeout) wheelNotches = 0;
  lastWheelTime = Clock::realTime;
  wheelNotches -= horizontal ? event.HorizontalScroll() : event.scroll.y;

  const bool isCoolingDown = Clock::realTime - lastWheelTurnTime < pageCooldown;
  if (std::abs(wheelNotches) < 1 || isCoolingDown || ScrollingBlocked() || dragging) return;
  const int step = wheelNotches > 0 ? 1 : -1;
  wheelNotches = 0;
  lastWheelTurnTime = Clock::realTime;
  SetScrollTarget(CurrentIndex() + step);
}

bool BaseSwipeScroller::HasReachedLimit() const {
  const float scrolled = TowardsEnd(contents->AnchoredPosition()), dragged = TowardsEnd(frameDragAmount);
  if (scrollIndex == 0 && scrolled < 0 && dragged < 0) return true;
  if (scrollIndex != int(data.size()) - 1) return false;
  const Vector2 end = ItemStep() * float(*scrollIndex) + endsPadding;  // the last entry has endsPadding behind it
  return scrolled > (horizontal ? end.x : end.y) && dragged > 0;
}
