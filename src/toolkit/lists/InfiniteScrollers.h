#pragma once
#include <optional>
#include <vector>
#include "toolkit/lists/BaseSwipeScroller.h"

// Long lists: a few views are recycled for the entries around the current position. A slot is the index of a view; an entry's slot
// is its index modulo the number of views.
template <class Scroller> class Recycling : public Scroller {
 public:
  int itemCount() const override { return liveItems; }
  engine::Ref<BaseScrollerItem> GetItem(int index) const override;  // null while that entry has no view
  using Scroller::GetItem;
  int GetIndexOfItem(engine::Ref<BaseScrollerItem> item) const;  // -1 if it isn't in the list
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void SetItemData(int itemIndex, int dataIndex) = 0;
  void ShowEntry(int slot, int dataIndex, bool isSelected);
  void ResizeIndices() { indices.resize(size_t(liveItems), -1); }
  int liveItems = 10;        // number of views
  std::vector<int> indices;  // for each slot, the entry last assigned to it
};

// A recycling list in the engine's scroll view.
class InfiniteSmoothScroller : public Recycling<BaseSmoothScroller> {
 public:
  void FocusOnItem(int index) override { InstantFocusOnItem(index); }
  void InstantFocusOnItem(int index) override;  // shows it as the second entry in view
  using BaseScroller::FocusOnItem;
  using BaseScroller::InstantFocusOnItem;
  void SetSelected(const ScrollerData& entry, bool sendCallback) override;
  using BaseScroller::SetSelected;
  void RearrangeItems();
  void ForceRefreshScroll() { AtEnable(); }

  void AtCreation() override;
  void AtEnable() override;
  void AtFirstFrame() override;
  void EachFrame() override;

 protected:
  void OnDataSet() override;
  void SetItemData(int itemIndex, int dataIndex) override { ShowEntry(itemIndex, dataIndex, dataIndex == currentlySelected); }

 private:
  void OnOrientationChanged(bool isPortrait);
  std::optional<int> scrollIndex;  // the first visible entry; empty until the items are arranged
  bool contentLargeEnoughToScroll = false;
};

// A recycling list that shows one entry at a time. The target entry appears selected.
class InfiniteSwipeScroller : public Recycling<BaseSwipeScroller> {
 public:
  void SetScrollTarget(int newIndex) override;
  void InstantFocusOnItem(int index) override;
  using BaseScroller::InstantFocusOnItem;
  void RearrangeItems();
  void TriggerResponse(bool) override { RearrangeItems(); }

  void AtEnable() override;
  void AtFirstFrame() override;

  // ---- not called by the game yet
  float GetItemSmallestOffset() const;  // pixels from the middle of the screen to the closest view

 protected:
  void OnDataSet() override;
  void SetItemData(int itemIndex, int dataIndex) override { ShowEntry(itemIndex, dataIndex, dataIndex == targetIndex); }
};
