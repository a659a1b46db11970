#pragma once
#include <vector>
#include "engine/core/Callback.h"
#include "toolkit/lists/BaseScrollerItem.h"

// Whether a function that selects an item calls the list's onItemSelectedCallback.
enum class SelectionCallback { Send, Skip };

// A list on the screen. SetData gives it entries, and items on the screen show them. The template object is the first item; further
// items are copies of it. Long lists have fewer items than entries, see InfiniteScrollers.h. One entry can be selected. Subclasses
// define how the list scrolls.
class BaseScroller : public engine::RectPart {
 public:
  engine::Callback<ScrollerData> onItemSelectedCallback;  // receives the selected entry; an empty one once the selection is cleared

  // ---- entries
  void SetData(std::vector<ScrollerData> entries);  // clears the selection
  template <class T> void SetData(const std::vector<T>& entries) {
    SetData(std::vector<ScrollerData>(entries.begin(), entries.end()));
  }
  const std::vector<ScrollerData>& GetData() const { return data; }

  // ---- items
  virtual int itemCount() const { return int(data.size()); }  // number of items needed
  const std::vector<engine::Ref<BaseScrollerItem>>& Items() const { return items; }
  void ManualStart() { CreateItems(); }  // for callers that need the items before the list's first frame
  void ForceRefreshData();               // fills the items again, for example after a change of language

  // Return the item that shows the given entry (an index, or the entry itself); null if no item shows it.
  engine::Ref<BaseScrollerItem> GetItem(int index) const;
  engine::Ref<BaseScrollerItem> GetItem(const ScrollerData& entry) const;
  template <class T> engine::Ref<T> GetItem(int index) const { return GetItem(index).template As<T>(); }
  template <class T> engine::Ref<T> GetItem(const ScrollerData& entry) const { return GetItem(entry).template As<T>(); }

  // ---- selection
  int CurrentlySelected() const { return currentlySelected; }   // index of the entry, -1 for none
  void SetSelected(int index, SelectionCallback sendCallback);  // no-op if no item shows the entry
  // Also selects an entry that no item shows, but then never calls back.
  void SetSelected(const ScrollerData& entry, SelectionCallback sendCallback);
  void OnItemClicked(engine::Ref<BaseScrollerItem> item, SelectionCallback sendSelectedCallback);  // see selectionIsRemembered
  void DeselectAll();

  // ---- scrolling
  virtual engine::Ref<engine::RectTransform> Contents() const = 0;  // contains the items, and moves when the list scrolls
  virtual bool ScrollHorizontal() const = 0;
  virtual bool ScrollVertical() const = 0;
  virtual void FocusOnItem(int index) = 0;  // scrolls to the entry with that index
  void FocusOnItem(const ScrollerData& entry);
  virtual void InstantFocusOnItem(int index) = 0;  // the same without animation
  void InstantFocusOnItem(const ScrollerData& entry);
  virtual void BlockAllScrolling(bool blocked) { scrollingBlocked = blocked; }
  bool ScrollingBlocked() const { return scrollingBlocked; }

  void AtEnable() override;
  void AtFirstFrame() override { CreateItems(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void UnloadItemData(int index);  // empties the item at that index

 protected:
  // ---- steps that subclasses extend
  virtual void CreateItems();                                               // creates missing items
  virtual void OnDataSet();                                                 // assigns new entries to the items
  virtual int SlotOf(int index) const;                                      // index of the item that shows the entry; -1 for none
  virtual void SetPosition(engine::Ref<BaseScrollerItem> item, int index);  // moves an item to the place of an entry

  // ---- places of items in a row or a column
  engine::Vector2 ItemStep() const;  // from one item to the next: x in a row, y in a column
  void RecalcContentsSize();         // fits the content to all entries
  // Returns the index of the entry at a distance from the beginning of the content. step: distance between two entries
  static int IndexAt(float distance, float step);

  std::vector<ScrollerData> data;
  std::vector<engine::Ref<BaseScrollerItem>> items;  // items are never removed

  // ---- set by templates
  float itemPadding = 10;  // units between items
  float endsPadding = 5;   // units before the first and after the last item

 private:
  void AddItem();
  void SetSelection(const ScrollerData& entry, SelectionCallback sendCallback);
  int IndexOf(const ScrollerData& entry) const;  // -1 if it isn't in the list

  int currentlySelected = -1;
  bool scrollingBlocked = false;

  // ---- set by templates
  engine::Ref<BaseScrollerItem> itemTemplate;
  // What a click on the selected entry does. false: selects it again, and calls back again. true: clears the selection, or does
  // nothing if canDeselect is false.
  bool selectionIsRemembered = false;
  bool canDeselect = true;
  bool ResetScrollOnEnable = false;  // the list returns to the first entry whenever it is enabled
};
