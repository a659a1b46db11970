#pragma once
#include <algorithm>
#include <cmath>
#include <vector>
#include "engine/core/Callback.h"
#include "toolkit/lists/BaseScrollerItem.h"

namespace engine {
class ScrollView;
}

// A list on the screen. Keeps a view for each entry, copied from a template that is also the first view, and the selected entry.
// Subclasses define how it scrolls.
class BaseScroller : public engine::RectPart {
 public:
  engine::Callback<ScrollerData> onItemSelectedCallback;  // without an entry when the selection is cleared
  bool ResetScrollOnEnable = false;

  // ---- entries
  virtual void SetData(std::vector<ScrollerData> entries);  // clears the selection
  template <class T> void SetData(const std::vector<T>& entries) {
    SetData(std::vector<ScrollerData>(entries.begin(), entries.end()));
  }
  const std::vector<ScrollerData>& GetData() const { return data; }
  virtual int itemCount() const { return int(data.size()); }  // number of views needed
  virtual void ForceRefreshData();                            // refills the views, for example after a change of language
  void ManualStart() { AtFirstFrame(); }                      // creates the views now, not only in the first frame

  // Returns the view at an index, or null if it is out of range. The overloads below do the same.
  virtual engine::Ref<BaseScrollerItem> GetItem(int index) const;
  engine::Ref<BaseScrollerItem> GetItem(const ScrollerData& entry) const;
  template <class T> engine::Ref<T> GetItem(int index) const { return GetItem(index).template As<T>(); }
  template <class T> engine::Ref<T> GetItem(const ScrollerData& entry) const { return GetItem(entry).template As<T>(); }
  const std::vector<engine::Ref<BaseScrollerItem>>& Items() const { return items; }

  // ---- selection
  virtual void OnItemClicked(engine::Ref<BaseScrollerItem> item, bool sendSelectedCallback);
  void SetSelected(int index, bool sendCallback);
  virtual void SetSelected(const ScrollerData& entry, bool sendCallback);
  void DeselectAll();

  // ---- scroll position
  virtual engine::Ref<engine::RectTransform> Contents() const { return nullptr; }
  virtual bool ScrollHorizontal() const { return false; }
  virtual bool ScrollVertical() const { return false; }
  virtual void FocusOnItem(int index);
  virtual void FocusOnItem(const ScrollerData& entry);
  virtual void InstantFocusOnItem(int index) { FocusOnItem(index); }
  virtual void InstantFocusOnItem(const ScrollerData& entry);
  virtual void BlockAllScrolling(bool blocked) { scrollingBlocked = blocked; }
  bool ScrollingBlocked() const { return scrollingBlocked; }
  int ScrollIndexOffset() const { return scrollOffsetIndex + 1; }  // views kept before the first visible entry

  void AtCreation() override;
  void AtEnable() override;
  void AtFirstFrame() override;  // creates missing views
  void EachFrame() override {}
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void UnloadItemData(int index);                              // empties the view at that index
  int CurrentlySelected() const { return currentlySelected; }  // index of the entry, -1 for none

 protected:
  virtual void OnDataSet();

  // For subclasses that place the items themselves, in a row or a column.
  engine::Vector2 ItemStep() const;  // from one item to the next
  virtual void SetPosition(engine::Ref<BaseScrollerItem> item, int index);
  void RecalcContentsSize();  // fits the content to all entries
  static int NearestIndex(float scrolled, float step) { return step > 0 ? std::max(0, int(std::floor(scrolled / step))) : 0; }
  float itemPadding = 10;  // units between items
  float endsPadding = 5;   // units before the first and after the last item

  int IndexOf(const ScrollerData& entry) const;  // -1 if it isn't in the list
  std::vector<ScrollerData> data;
  std::vector<engine::Ref<BaseScrollerItem>> items;  // only ever grows
  int currentlySelected = -1;

 private:
  engine::Ref<BaseScrollerItem> itemTemplate;
  // A click on the selected entry selects it again. With selectionIsRemembered it clears the selection instead, or does nothing if
  // canDeselect is false.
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
  void InstantFocusOnItem(int index) override;  // throws std::logic_error; only InfiniteSmoothScroller supports it
  using BaseScroller::InstantFocusOnItem;

  void AtCreation() override { FindScrollPanel(); }
  void AtEnable() override;
  void AtFirstFrame() override {
    FindScrollPanel();
    BaseScroller::AtFirstFrame();
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void FindScrollPanel();
  engine::Ref<engine::ScrollView> scrollPanel;  // defaults to the one on the same object
};
