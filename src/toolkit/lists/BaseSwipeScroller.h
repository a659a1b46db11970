#pragma once
#include <cmath>
#include <optional>
#include "engine/interface/Pointer.h"
#include "toolkit/lists/BaseScroller.h"

// A list that turns page by page: the content follows the finger, and settles on the previous, the same or the next entry, which
// then has the focus. Inside a scroll view of the other direction, the first movement decides which of the two is dragged. A notch
// of the mouse wheel turns one page. While two fingers move on a touchpad, a page is turned every quarter of a second.
class BaseSwipeScroller : public BaseScroller, public engine::PointerDrag, public engine::PointerScroll {
 public:
  engine::Callback<ScrollerData> onItemFocussedCallback;  // the list begins to move to this entry
  engine::Callback<> onFocusedItemChanged;                // another entry has reached the middle, or the device was rotated
  engine::Callback<> onDragEndCallback;                   // the finger was lifted, and scrolling isn't blocked

  virtual void SetScrollTarget(int newIndex);
  int CurrentIndex() const { return targetIndex.value_or(-1); }  // the entry to which the list moves; -1: none
  int CurrentScrollIndex() const { return currentScrollIndex; }  // the entry in the middle at the moment
  virtual engine::Ref<BaseScrollerItem> GetFocusedItem();        // null if there are no entries
  void ForceRefreshScroll();                                     // returns to the first entry
  virtual void TriggerResponse(bool isPortrait);                 // called when the device was rotated

  engine::Ref<engine::RectTransform> Contents() const override { return contents; }
  bool ScrollHorizontal() const override { return horizontal; }
  bool ScrollVertical() const override { return vertical; }
  void FocusOnItem(int index) override { SetScrollTarget(index); }
  void InstantFocusOnItem(int index) override;
  using BaseScroller::FocusOnItem;
  using BaseScroller::InstantFocusOnItem;

  void AtBeginDrag(engine::PointerEvent& event) override;
  void AtDrag(engine::PointerEvent& event) override;
  void AtEndDrag(engine::PointerEvent& event) override;
  void AtPointerScroll(engine::PointerEvent& event) override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool Dragging() const { return dragging; }

 protected:
  virtual void OnItemFocused(int index, bool sendSelectedCallback);  // the callback is onItemFocussedCallback
  virtual void OnItemFocusLost(int index);
  virtual bool HasReachedLimit() const;  // true while the content is dragged beyond its first or last entry
  void CreateItems() override;
  void OnDataSet() override;
  engine::Vector2 PositionOf(int index) const;  // position of the content with that entry in the middle

  // Three entries by their indices: the list moves to targetIndex; scrollIndex has the focus, so its item is highlighted; and
  // currentScrollIndex, below, is in the middle now. The first two only differ while a function changes them.
  std::optional<int> targetIndex = 0;  // empty: no target yet
  std::optional<int> scrollIndex = 0;

 private:
  engine::Ref<BaseScrollerItem> ItemFor(int index) const;  // the item of an entry, even where a few items are recycled
  void PositionItems();
  float TowardsEnd(engine::Vector2 movement) const;  // the part of a movement of the content that leads towards the last entry
  int IndexInMiddle() const;
  void MoveTowardsTarget();
  void ProcessOneDirectionalBlock(engine::Vector2 dragDelta);

  // The direction in which the list scrolls: a template sets one of the two.
  bool horizontal = false;
  bool vertical = false;
  engine::Ref<engine::RectTransform> contents;
  engine::Ref<engine::ScrollView> inputFallthroughScroller;  // the scroll view around this list, which gets the drags, too

  int currentScrollIndex = 0;       // the entry in the middle; see targetIndex
  engine::Vector2 focusScroll{0};   // current position of the content
  engine::Vector2 targetScroll{0};  // position of the content at the end of the movement
  engine::Vector2 vel{0};           // velocity of the content in units/s

  // ---- the current drag
  bool IsDragHorizontal() const { return std::abs(fingerDeltaSum.x) > std::abs(fingerDeltaSum.y); }
  bool dragging = false;
  std::optional<int> dragPointerId;
  std::optional<int> dragStartIndex;   // the entry that had the focus when the drag began
  engine::Vector2 frameDragAmount{0};  // last movement of the content by the finger
  // The finger's first movements decide whether this list or the scroll view around it is dragged.
  engine::Vector2 fingerDeltaSum{0};            // sum of these movements in pixels
  int frameIndex = 0;                           // number of these movements
  bool prioritizingFallthroughScoller = false;  // the drag moves the scroll view around the list, not the list

  // ---- the mouse wheel
  float wheelNotches = 0;                        // notches towards the next page
  double lastWheelTime = -engine::Infinity;      // s of real time
  double lastWheelTurnTime = -engine::Infinity;  // real time in s when the wheel last turned a page
};
