/*
 * Assigns a list's entries to a growing pool of items, and keeps track of the selected entry.
 * SetData runs the whole chain: missing items are created, filled again, given their new entries,
 * and arranged by EachFrame. Clicks and SetSelected share OnItemClicked, which asks the item
 * before the selection changes. The selection is stored as an index into data, not as an item,
 * since an item can show another entry later. The functions for places take the first item's size
 * for all items.
 */
#include "toolkit/lists/BaseScroller.h"
#include <algorithm>
#include <cmath>
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"

using namespace engine;

void BaseScroller::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(itemTemplate);
  FIELD(selectionIsRemembered);
  FIELD(canDeselect);
  FIELD(ResetScrollOnEnable);
  FIELD(itemPadding);
  FIELD(endsPadding);
}

void BaseScroller::AtEnable() {
  if (ResetScrollOnEnable) InstantFocusOnItem(0);
}

// ---- entries and items

void BaseScroller::SetData(std::vector<ScrollerData> entries) {
  data = std::move(entries);
  CreateItems();
  // The items still hold their former entries here; OnDataSet then replaces those that differ.
  ForceRefreshData();  // OnDataSet doesn't refill an item whose entry is the same, although the entry's content may have changed
  OnDataSet();
  EachFrame();  // arranges the list now, not only in the next frame
}

void BaseScroller::CreateItems() {
  if (!itemTemplate) return QuonLog::LogError(object->name + " has no item template");
  const size_t neededItems = size_t(itemCount());
  if (neededItems == 0) itemTemplate->object->SetActive(false);
  // A shorter list keeps its surplus items, which OnDataSet empties. With 3 items and 5 needed,
  // two are added.
  if (items.size() >= neededItems) return;
  while (items.size() < neededItems) AddItem();
  DeselectAll();
}

void BaseScroller::AddItem() {
  const bool isFirst = items.empty();
  const Ref<BaseScrollerItem> item =
      isFirst ? itemTemplate : itemTemplate->object->Copy(itemTemplate->object->Parent())->Get<BaseScrollerItem>();
  // Stays hidden until SetData assigns an entry.
  item->object->SetActive(false);
  item->scroller = this;
  if (item->button) item->button->onClick.Add<&BaseScrollerItem::AtClick>(item.Get());
  items.push_back(item);
}

// Gives each entry the item with the same index. Lists with fewer items than entries assign them again afterwards.
void BaseScroller::OnDataSet() {
  for (size_t i = 0; i < items.size(); ++i) items[i]->SetData(i < data.size() ? data[i] : nullptr);
  DeselectAll();
}

void BaseScroller::ForceRefreshData() {
  if (data.empty()) return;
  for (auto& item : items) item->ForceRefreshData();
}

void BaseScroller::UnloadItemData(int index) {
  if (index >= 0 && index < int(std::min(data.size(), items.size()))) items[size_t(index)]->SetData(nullptr);
}

// ---- finding entries and items

int BaseScroller::IndexOf(const ScrollerData& entry) const {
  // The first match counts, so an entry that occurs twice is found at its lower index.
  const auto found = std::ranges::find(data, entry);
  return found == data.end() ? -1 : int(found - data.begin());
}

int BaseScroller::SlotOf(int index) const { return index < int(items.size()) ? index : -1; }

Ref<BaseScrollerItem> BaseScroller::GetItem(int index) const {
  // Checked against data, as a shorter list can leave more items than entries; SlotOf itself lets
  // negative indices through.
  const bool isInList = index >= 0 && index < int(data.size());
  const int slot = isInList ? SlotOf(index) : -1;
  return slot < 0 ? nullptr : items[size_t(slot)];
}

Ref<BaseScrollerItem> BaseScroller::GetItem(const ScrollerData& entry) const {
  const auto found = std::ranges::find_if(items, [&](auto& item) { return item->Data() == entry; });
  return found == items.end() ? nullptr : *found;
}

// ---- selection

void BaseScroller::DeselectAll() {
  for (auto& item : items) item->OnSelected(false);
  currentlySelected = -1;
}

void BaseScroller::OnItemClicked(Ref<BaseScrollerItem> item, SelectionCallback sendSelectedCallback) {
  if (!item) return;
  // Null if nothing is selected or no item shows the selected entry; a click on any item is then a
  // new selection.
  const Ref<BaseScrollerItem> selectedItem = GetItem(currentlySelected);
  if (item != selectedItem) {
    // The new item is asked before the old one is deselected, so a refusal leaves the selection as
    // it was.
    const bool isAccepted = item->OnSelected(true);
    if (!isAccepted) return;
    if (selectedItem) selectedItem->OnSelected(false);
    SetSelection(item->Data(), sendSelectedCallback);
  } else if (!selectionIsRemembered) {
    item->OnSelected(false);
    item->OnSelected(true);  // the item repeats its animation
    SetSelection(item->Data(), sendSelectedCallback);
  } else if (canDeselect) {
    item->OnSelected(false);
    SetSelection(nullptr, sendSelectedCallback);
  }
}

void BaseScroller::SetSelection(const ScrollerData& entry, SelectionCallback sendCallback) {
  currentlySelected = entry ? IndexOf(entry) : -1;
  if (sendCallback == SelectionCallback::Send) onItemSelectedCallback(currentlySelected < 0 ? nullptr : entry);
}

void BaseScroller::SetSelected(int index, SelectionCallback sendCallback) { OnItemClicked(GetItem(index), sendCallback); }

void BaseScroller::SetSelected(const ScrollerData& entry, SelectionCallback sendCallback) {
  if (const Ref<BaseScrollerItem> item = GetItem(entry)) OnItemClicked(item, sendCallback);
  else currentlySelected = IndexOf(entry);
}

// ---- scrolling

void BaseScroller::FocusOnItem(const ScrollerData& entry) {
  if (const int index = IndexOf(entry); index >= 0) FocusOnItem(index);
}
void BaseScroller::InstantFocusOnItem(const ScrollerData& entry) {
  if (const int index = IndexOf(entry); index >= 0) InstantFocusOnItem(index);
}

Vector2 BaseScroller::ItemStep() const { return items.empty() ? Vector2(0) : items[0]->rect.Size() + itemPadding; }

// Negative distances give 0, as does a step of 0, but the result can exceed the last index. With a
// step of 110, distance 250 gives 2.
int BaseScroller::IndexAt(float distance, float step) { return step > 0 ? std::max(0, int(std::floor(distance / step))) : 0; }

// In a row, the first item begins at endsPadding. In a column, it begins half a gap (itemPadding / 2) higher: the templates of
// columns are laid out for that.
void BaseScroller::SetPosition(Ref<BaseScrollerItem> item, int index) {
  const Vector2 offset = ItemStep() * float(index);
  const Vector2 size = item->rect.Size();
  const Vector2 pivot = item->rect.Pivot();
  // For index 2, size 100, the default paddings and a pivot in the middle: x = 5 + 220 + 50 = 275,
  // and y = 5 - 5 - 220 - 50 = -270.
  const float x = endsPadding + offset.x + size.x * pivot.x;
  const float y = itemPadding / 2 - endsPadding - offset.y - size.y * (1 - pivot.y);
  item->rect.SetAnchoredPosition(ScrollHorizontal() ? Vector2(x, 0) : Vector2(0, y));
}

void BaseScroller::RecalcContentsSize() {
  if (data.empty() || items.empty()) return;
  // Each step includes a gap, but none follows the last item, so one is subtracted. Three items of
  // 100 with the default paddings need 330 + 10 - 10 = 330.
  const Vector2 length = ItemStep() * float(data.size()) + 2 * endsPadding - itemPadding;
  if (ScrollHorizontal()) Contents()->SetWidth(length.x);
  if (ScrollVertical()) Contents()->SetHeight(length.y);
}
