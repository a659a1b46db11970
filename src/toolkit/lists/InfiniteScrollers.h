#pragma once
#include <vector>
#include "toolkit/lists/BaseSmoothScroller.h"
#include "toolkit/lists/BaseSwipeScroller.h"

// Long lists: a few items are recycled for the entries around the current position. Items are objects on the screen, entries are
// data. slot: index of an item; index: index of an entry. With 10 items, slot 3 shows the entry 3, 13 or 23.
template <class Scroller> class Recycling : public Scroller {
 public:
  int itemCount() const override { return liveItems; }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  int GetIndexOfItem(engine::Ref<BaseScrollerItem> item) const;  // index of the entry that the item shows; -1 for none

 protected:
  void CreateItems() override;
  int SlotOf(int index) const override;
  // Lets an item show the entry with this index, or nothing if there is no such entry.
  void SetItemData(int slot, int index);
  virtual bool LooksSelected(int index) const = 0;
  int liveItems = 10;  // number of items; set by templates

 private:
  std::vector<int> indices;  // for each slot: index of the entry that it shows; -1 for none
};

// A recycling list in the engine's scroll view. It never animates when the game scrolls it.
class InfiniteSmoothScroller : public Recycling<BaseSmoothScroller> {
 public:
  void FocusOnItem(int index) override { InstantFocusOnItem(index); }
  void InstantFocusOnItem(int index) override;  // shows the entry as the second in view
  // Overloads that the overrides would hide
  using BaseScroller::FocusOnItem;
  using BaseScroller::InstantFocusOnItem;

  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ForceRefreshScroll() { AtEnable(); }  // stops the movement

 protected:
  void OnDataSet() override;
  bool LooksSelected(int index) const override { return index == CurrentlySelected(); }

 private:
  void OnOrientationChanged(bool isPortrait);
  void RearrangeItems();  // recycles the items for the entries in view
  void EnableScrollingIfNeeded();
  int FirstIndexInView() const;

  int scrollIndex = 0;                      // the first entry in view when the items were last arranged
  bool contentLargeEnoughToScroll = false;  // false: all entries are in view, so scrolling is switched off
  int scrollOffsetIndex = 0;                // additional items before the first one in view; templates can set it
};

// A recycling list that shows one entry at a time. The entry to which the list moves looks selected.
class InfiniteSwipeScroller : public Recycling<BaseSwipeScroller> {
 public:
  void TriggerResponse(bool) override { RearrangeItems(); }

  // ---- not called by the game yet
  float GetItemSmallestOffset() const;  // pixels from the middle of the screen to the closest item

 protected:
  void MoveFocus(int index) override;
  bool LooksSelected(int index) const override { return index == CurrentIndex(); }

 private:
  void RearrangeItems();  // recycles the items for the entries around the target
};
