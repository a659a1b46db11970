#pragma once
#include <optional>
#include "engine/interface/Pointer.h"
#include "toolkit/lists/BaseScroller.h"

namespace engine {
class ScrollView;
}

// A list that turns page by page: the content follows the finger, and settles on the previous, the same or the next entry, which
// then has the focus. Inside a scroll view of the other direction, the first movement decides which of the two is dragged. A notch
// of the mouse wheel turns one page. While two fingers move on a touchpad, a page is turned every quarter of a second.
class BaseSwipeScroller : public BaseScroller, public engine::PointerDrag, public engine::PointerScroll {
 public:
  // The entry has got the focus. Called again in each frame until it is in the middle.
  engine::Callback<ScrollerData> onItemFocussedCallback;
  engine::Callback<> onFocusedItemChanged;  // another entry has reached the middle, or the device was rotated
  engine::Callback<> onDragEndCallback;     // the finger was lifted, and scrolling isn't blocked

  // ---- pages
  void SetScrollTarget(int newIndex);                            // begins to move to that entry; no-op if there is none
  int CurrentIndex() const { return targetIndex.value_or(-1); }  // the entry to which the list moves; -1 if the list is empty
  int CurrentScrollIndex() const { return currentScrollIndex; }  // the entry in the middle at the moment
  virtual void TriggerResponse(bool isPortrait);                 // called when the device was rotated

  engine::Ref<engine::RectTransform> Contents() const override { return contents; }
  bool ScrollHorizontal() const override { return horizontal; }
  bool ScrollVertical() const override { return vertical; }
  void FocusOnItem(int index) override { SetScrollTarget(index); }
  void InstantFocusOnItem(int index) override;
  // Overloads that the overrides would hide
  using BaseScroller::FocusOnItem;
  using BaseScroller::InstantFocusOnItem;

  void AtBeginDrag(engine::PointerEvent& event) override;
  void AtDrag(engine::PointerEvent& event) override;
  void AtEndDrag(engine::PointerEvent& event) override;
  void AtPointerScroll(engine::PointerEvent& event) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<BaseScrollerItem> GetFocusedItem() const;  // null if there are no entries
  bool Dragging() const { return dragging; }
  void ForceRefreshScroll() { SetScrollTarget(0); }

 protected:
  void OnDataSet() override;
  virtual void MoveFocus(int index);  // index: of an existing entry, which may have the focus already

 private:
  bool HasEntry(int index) const { return index >= 0 && index < int(data.size()); }
  engine::Ref<BaseScrollerItem> ItemFor(int index) const;  // the item of an entry, even where a few items are recycled
  void OnItemFocused(int index);
  void OnItemFocusLost(int index);

  engine::Vector2 PositionOf(int index) const;       // position of the content with that entry in the middle
  float TowardsEnd(engine::Vector2 movement) const;  // the part of a movement of the content that leads towards the last entry
  int IndexInMiddle() const;
  void MoveTowardsTarget();

  bool HasReachedLimit(engine::Vector2 movement) const;  // the movement leads further beyond the first or the last entry
  void ProcessOneDirectionalBlock(engine::Vector2 dragDelta);

  // ---- set by templates
  bool horizontal = false;  // the direction in which the list scrolls: one of the two is true
  bool vertical = false;
  engine::Ref<engine::RectTransform> contents;
  engine::Ref<engine::ScrollView> inputFallthroughScroller;  // the scroll view around this list, which gets the drags, too

  // ---- movement
  std::optional<int> targetIndex;   // see CurrentIndex
  int currentScrollIndex = 0;       // see CurrentScrollIndex
  engine::Vector2 focusScroll{0};   // current position of the content
  engine::Vector2 targetScroll{0};  // position of the content at the end of the movement
  engine::Vector2 vel{0};           // velocity of the content in units/s

  // ---- the current drag
  bool dragging = false;
  std::optional<int> dragPointerId;
  std::optional<int> dragStartIndex;             // the entry that had the focus when the drag began
  std::optional<engine::Vector2> firstMovement;  // the finger's first movement in pixels
  bool prioritizingFallthroughScoller = false;   // the drag moves the scroll view around the list, not the list

  // ---- the mouse wheel
  float wheelNotches = 0;                        // notches towards the next page
  double lastWheelTime = -engine::Infinity;      // s of real time
  double lastWheelTurnTime = -engine::Infinity;  // real time in s when the wheel last turned a page
};
