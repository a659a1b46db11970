#pragma once
#include "toolkit/lists/BaseSwipeScroller.h"

// Long lists: a few views that are used again and again for the entries around the current place. A slot is a view's place
// among them, and an entry's is its index modulo their number.
template <class Scroller> class Recycling : public Scroller {
 public:
  int itemCount() const override { return liveItems; }
  engine::Ref<BaseScrollerItem> GetItem(int index) const override;  // none while that entry has no view
  using Scroller::GetItem;
  int GetIndexOfItem(engine::Ref<BaseScrollerItem> item) const;  // -1: it is none of them
  void Declare(engine::Declaration& d) override;

 protected:
  virtual void SetItemData(int itemIndex, int dataIndex) = 0;
  void ShowEntry(int slot, int dataIndex, bool isSelected);
  void MakeIndices() { indices.resize(size_t(liveItems), -1); }
  int liveItems = 10;
  std::vector<int> indices;  // for each slot, the entry it was last meant for
};

// In the engine's scroll view.
class InfiniteSmoothScroller : public Recycling<BaseSmoothScroller> {
 public:
  void FocusOnItem(int index) override { InstantFocusOnItem(index); }
  void InstantFocusOnItem(int index) override;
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
  static constexpr int Reset = -100;
  void OnTurned(bool isPortrait);
  int scrollIndex = Reset;  // the first visible entry
  bool contentLargeEnoughToScroll = false;
};

// One entry at a time; the one it goes to shows as selected.
class InfiniteSwipeScroller : public Recycling<BaseSwipeScroller> {
 public:
  void SetScrollTarget(int newIndex) override;
  void InstantFocusOnItem(int index) override;
  using BaseScroller::InstantFocusOnItem;
  void RearrangeItems();
  void TriggerResponse(bool) override { RearrangeItems(); }
  float GetItemSmallestOffset() const;  // pixels, of any view from the middle of the screen

  void AtEnable() override;
  void AtFirstFrame() override;

 protected:
  void OnDataSet() override;
  void SetItemData(int itemIndex, int dataIndex) override { ShowEntry(itemIndex, dataIndex, dataIndex == targetIndex); }
};
