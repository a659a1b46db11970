#pragma once
#include <optional>
#include <vector>
#include "toolkit/lists/BaseSwipeScroller.h"

// Long lists: a few items are recycled for the entries around the current position. Items are objects on the screen, entries are
// data. slot: index of an item; index, dataIndex: index of an entry. With 10 items, slot 3 shows the entry 3, 13 or 23.
template <class Scroller> class Recycling : public Scroller {
 public:
  int itemCount() const override { return liveItems; }
  engine::Ref<BaseScrollerItem> GetItem(int index) const override;  // null while that entry has no item
  using Scroller::GetItem;                                          // overloads that the override would hide
  int GetIndexOfItem(engine::Ref<BaseScrollerItem> item) const;     // index of the item's entry; -1 if it isn't in the list
  void Declare(engine::Declaration& d) override;

 protected:
  void CreateItems() override;
  virtual void SetItemData(int slot, int dataIndex) = 0;  // lets an item show an entry, by ShowEntry
  void ShowEntry(int slot, int dataIndex, bool isSelected);
  int liveItems = 10;        // number of items
  std::vector<int> indices;  // index of the entry that each slot shows; the slot is empty if there is no entry with that index
};

// A recycling list in the engine's scroll view.
class InfiniteSmoothScroller : public Recycling<BaseSmoothScroller> {
 public:
  void FocusOnItem(int index) override { InstantFocusOnItem(index); }  // this list never animates
  void InstantFocusOnItem(int index) override;                         // shows the entry as the second in view
  void SetSelected(const ScrollerData& entry, bool sendCallback) override;
  // Overloads that the overrides would hide
  using BaseScroller::FocusOnItem;
  using BaseScroller::InstantFocusOnItem;
  using BaseScroller::SetSelected;
  void RearrangeItems();  // recycles the items for the entries in view; happens by itself when the list scrolls
  // Does what happens when the list is enabled: stops the movement, and returns to the first entry if ResetScrollOnEnable is set.
  void ForceRefreshScroll() { AtEnable(); }

  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override;

 protected:
  void OnDataSet() override;
  void SetItemData(int slot, int dataIndex) override { ShowEntry(slot, dataIndex, dataIndex == currentlySelected); }

 private:
  void OnOrientationChanged(bool isPortrait);
  void EnableScrollingIfNeeded();
  std::optional<int> scrollIndex;           // the first visible entry; empty until the items are arranged
  bool contentLargeEnoughToScroll = false;  // false: all entries are in view, so scrolling is switched off
};

// A recycling list that shows one entry at a time. The entry to which the list moves looks selected.
class InfiniteSwipeScroller : public Recycling<BaseSwipeScroller> {
 public:
  void SetScrollTarget(int newIndex) override;
  void InstantFocusOnItem(int index) override;
  using BaseScroller::InstantFocusOnItem;
  void RearrangeItems();  // recycles the items for the entries around the target
  void TriggerResponse(bool) override { RearrangeItems(); }

  void AtEnable() override;

  // ---- not called by the game yet
  float GetItemSmallestOffset() const;  // pixels from the middle of the screen to the closest item

 protected:
  void OnDataSet() override;
  void SetItemData(int slot, int dataIndex) override { ShowEntry(slot, dataIndex, dataIndex == targetIndex); }
};
