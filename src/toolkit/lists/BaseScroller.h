#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "engine/core/Callback.h"
#include "toolkit/lists/BaseScrollerItem.h"

namespace engine {
class ScrollView;
}

// A list on the screen. SetData gives it entries, and items on the screen show them. The template object is the first item; further
// items are copies of it. Long lists have fewer items than entries, see InfiniteScrollers.h. One entry can be selected. Subclasses
// define how the list scrolls.
class BaseScroller : public engine::RectPart {
 public:
  engine::Callback<ScrollerData> onItemSelectedCallback;  // receives the selected entry; an empty one once the selection is cleared

  // ---- entries
  virtual void SetData(std::vector<ScrollerData> entries);  // clears the selection
  template <class T> void SetData(const std::vector<T>& entries) {
    SetData(std::vector<ScrollerData>(entries.begin(), entries.end()));
  }
  const std::vector<ScrollerData>& GetData() const { return data; }

  // ---- items
  virtual int itemCount() const { return int(data.size()); }  // number of items needed
  const std::vector<engine::Ref<BaseScrollerItem>>& Items() const { return items; }
  void ManualStart() { CreateItems(); }  // for callers that need the items before the list's first frame
  virtual void ForceRefreshData();       // fills the items again, for example after a change of language

  // Return the item that shows the given entry (an index, or the entry itself); null if no item shows it.
  virtual engine::Ref<BaseScrollerItem> GetItem(int index) const;
  engine::Ref<BaseScrollerItem> GetItem(const ScrollerData& entry) const;
  template <class T> engine::Ref<T> GetItem(int index) const { return GetItem(index).template As<T>(); }
  template <class T> engine::Ref<T> GetItem(const ScrollerData& entry) const { return GetItem(entry).template As<T>(); }

  // ---- selection
  // Selects the item. By default, a click on the selected item selects it again; see selectionIsRemembered.
  virtual void OnItemClicked(engine::Ref<BaseScrollerItem> item, bool sendSelectedCallback);
  void SetSelected(int index, bool sendCallback);
  virtual void SetSelected(const ScrollerData& entry, bool sendCallback);
  void DeselectAll();

  // ---- scrolling
  virtual engine::Ref<engine::RectTransform> Contents() const { return nullptr; }
  virtual bool ScrollHorizontal() const { return false; }
  virtual bool ScrollVertical() const { return false; }
  virtual void FocusOnItem(int index);  // scrolls to the entry with that index
  virtual void FocusOnItem(const ScrollerData& entry);
  virtual void InstantFocusOnItem(int index) { FocusOnItem(index); }  // the same without animation
  virtual void InstantFocusOnItem(const ScrollerData& entry);
  virtual void BlockAllScrolling(bool blocked) { scrollingBlocked = blocked; }
  bool ScrollingBlocked() const { return scrollingBlocked; }

  void AtCreation() override;
  void AtEnable() override;
  void AtFirstFrame() override { CreateItems(); }
  void EachFrame() override {}
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void UnloadItemData(int index);                              // empties the item at that index
  int CurrentlySelected() const { return currentlySelected; }  // index of the entry, -1 for none

 protected:
  virtual void CreateItems();                    // creates missing items
  virtual void OnDataSet();                      // assigns new entries to the items
  int IndexOf(const ScrollerData& entry) const;  // -1 if it isn't in the list
  std::vector<ScrollerData> data;
  std::vector<engine::Ref<BaseScrollerItem>> items;  // items are never removed
  int currentlySelected = -1;

  // ---- for subclasses that place the items themselves, in a row or a column
  engine::Vector2 ItemStep() const;  // offset from one item to the next
  virtual void SetPosition(engine::Ref<BaseScrollerItem> item, int index);
  void RecalcContentsSize();  // fits the content to all entries
  // Returns the index of the entry at a distance from the beginning of the content.
  static int IndexAt(float distance, float step) { return step > 0 ? std::max(0, int(std::floor(distance / step))) : 0; }
  float itemPadding = 10;  // units between items
  float endsPadding = 5;   // units before the first and after the last item

  // ---- options that no template sets yet
  bool ResetScrollOnEnable = false;  // returns to the first entry whenever the list is enabled
  // Number of items kept above (or left of) the first visible one, so that scrolling back doesn't show a gap.
  int ScrollIndexOffset() const { return scrollOffsetIndex + 1; }

 private:
  void SetSelection(const ScrollerData& entry, bool sendCallback);
  engine::Ref<BaseScrollerItem> itemTemplate;
  // What a click on the selected entry does. false: selects it again, and calls back again. true: clears the selection, or does
  // nothing if canDeselect is false.
  bool selectionIsRemembered = false;
  bool canDeselect = true;
  int scrollOffsetIndex = 0;  // see ScrollIndexOffset
  bool scrollingBlocked = false;
};

// A list that scrolls with the engine's scroll view.
class BaseSmoothScroller : public BaseScroller {
 public:
  engine::Ref<engine::RectTransform> Contents() const override;
  bool ScrollHorizontal() const override;
  bool ScrollVertical() const override;
  void BlockAllScrolling(bool blocked) override;
  void InstantFocusOnItem(int index) override = 0;
  using BaseScroller::InstantFocusOnItem;

  void AtCreation() override { FindScrollPanel(); }
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void CreateItems() override;
  engine::Ref<engine::ScrollView> scrollPanel;  // default: the scroll view on the same object

 private:
  void FindScrollPanel();
};
