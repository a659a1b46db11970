#pragma once
#include "engine/interface/Pointer.h"
#include "toolkit/lists/BaseScroller.h"

// A list that pages: the content follows the finger, and settles on the entry before, the same or the next one. That entry is
// the focused one. Inside a scroll view that goes the other way, the first movement decides whose drag it is. A notch of the wheel
// turns a page, too, and two fingers on a touchpad do, one after the other.
class BaseSwipeScroller : public BaseScroller, public engine::PointerDrag, public engine::PointerScroll {
 public:
  engine::Callback<ScrollerData> onItemFocussedCallback;  // a new target
  engine::Callback<> onDragEndCallback;
  engine::Callback<> onFocusedItemChanged;  // another entry is in the middle, or the device was turned

  virtual void SetScrollTarget(int newIndex);
  int CurrentIndex() const { return targetIndex; }               // where it goes
  int CurrentScrollIndex() const { return currentScrollIndex; }  // where it is
  bool Dragging() const { return dragging; }
  virtual engine::Ref<BaseScrollerItem> GetFocusedItem();
  void ForceRefreshScroll();                      // back to the first one
  virtual void TriggerResponse(bool isPortrait);  // the device was turned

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
  void AtFirstFrame() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  static constexpr int Reset = -100, NoPointer = -100;
  virtual void OnItemFocused(int index, bool sendSelectedCallback);
  virtual void OnItemFocusLost(int index);
  virtual bool HasReachedLimit() const;  // and is being drawn beyond it
  void OnDataSet() override;
  engine::Vector2 PositionOf(int index) const;  // of the content, with that entry in the middle
  int targetIndex = 0;                          // -1: none; Reset: to the first one, with the next frame

 private:
  engine::Ref<BaseScrollerItem> Wrapped(int index) const;  // the view that shows that entry, when views are used again
  void PlaceItems();
  bool IsDragHorizontal() const { return std::abs(fingerDeltaSum.x) > std::abs(fingerDeltaSum.y); }
  void ProcessOneDirectionalBlock(engine::Vector2 dragDelta);

  bool horizontal = false, vertical = false;
  engine::Ref<engine::RectTransform> contents;
  engine::Ref<engine::ScrollView> inputFallthroughScroller;

  int dragPointerId = NoPointer, dragStartIndex = 0, scrollIndex = 0, currentScrollIndex = 0;
  bool dragging = false;
  engine::Vector2 focusScroll{0}, targetScroll{0};  // of the content: where it is on its way, and where it goes
  engine::Vector2 vel{0}, frameDragAmount{0};
  int frameIndex = 0;  // of a drag that two may take
  engine::Vector2 fingerDeltaSum{0};
  bool prioritizingFallthroughScoller = false;
  float wheeled = 0;                            // notches towards the next page
  double wheeledAt = -1, turnedByWheelAt = -1;  // s of real time
};
