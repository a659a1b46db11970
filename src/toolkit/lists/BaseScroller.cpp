#include "toolkit/lists/BaseScroller.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

void BaseScroller::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(itemTemplate);
  FIELD(selectionIsRemembered);
  FIELD(canDeselect);
  FIELD(scrollOffsetIndex);
  FIELD(ResetScrollOnEnable);
  FIELD(itemPadding);
  FIELD(endsPadding);
}

void BaseScroller::AtCreation() { UIScreenManager::LanguageChanged.Add<&BaseScroller::ForceRefreshData>(this); }
void BaseScroller::AtEnable() {
  const Ref<RectTransform> contents = Contents();
  if (ResetScrollOnEnable && contents) contents->SetAnchoredPosition({0, 0});
}

// ---- entries and items

void BaseScroller::SetData(std::vector<ScrollerData> entries) {
  data = std::move(entries);
  CreateItems();
  ForceRefreshData();  // OnDataSet doesn't refill an item whose entry is the same, although the entry's content may have changed
  OnDataSet();
  EachFrame();  // arranges the list now, not only in the next frame
}

void BaseScroller::CreateItems() {
  if (!itemTemplate) return QuonLog::LogError(object->name + " has no item template");
  const size_t neededItems = size_t(itemCount());
  if (neededItems == 0) itemTemplate->object->SetActive(false);
  if (items.size() >= neededItems) return;
  while (items.size() < neededItems) {
    const Ref<BaseScrollerItem> item =
        items.empty() ? itemTemplate : itemTemplate->object->Copy(itemTemplate->object->Parent())->Get<BaseScrollerItem>();
    item->object->SetActive(false);
    item->scroller = this;
    if (item->button) item->button->onClick.Add<&BaseScrollerItem::AtClick>(item.Get());
    items.push_back(item);
  }
  DeselectAll();
}

// Gives each entry the item with the same index. Subclasses with fewer items than entries override this.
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

int BaseScroller::IndexOf(const ScrollerData& entry) const {
  const auto found = std::ranges::find(data, entry);
  return found == data.end() ? -1 : int(found - data.begin());
}
Ref<BaseScrollerItem> BaseScroller::GetItem(int index) const {
  const size_t usedItems = std::min(items.size(), data.size());  // further items were needed for a longer list
  return index >= 0 && index < int(usedItems) ? items[size_t(index)] : nullptr;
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

void BaseScroller::OnItemClicked(Ref<BaseScrollerItem> item, bool sendSelectedCallback) {
  if (!item) return;
  const Ref<BaseScrollerItem> selectedItem = GetItem(currentlySelected);
  if (item != selectedItem) {
    if (!item->OnSelected(true)) return;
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

void BaseScroller::SetSelection(const ScrollerData& entry, bool sendCallback) {
  currentlySelected = entry ? IndexOf(entry) : -1;
  if (sendCallback) onItemSelectedCallback(currentlySelected < 0 ? nullptr : entry);
}

void BaseScroller::SetSelected(int index, bool sendCallback) { OnItemClicked(GetItem(index), sendCallback); }
void BaseScroller::SetSelected(const ScrollerData& entry, bool sendCallback) { OnItemClicked(GetItem(entry), sendCallback); }

// ---- scrolling

void BaseScroller::FocusOnItem(int index) {
  const Ref<BaseScrollerItem> item = GetItem(index);
  const Ref<RectTransform> contents = Contents();
  if (!item || !contents) return;
  Vector2 position = contents->AnchoredPosition();
  if (ScrollHorizontal()) position.x = -item->rect.AnchoredPosition().x;
  if (ScrollVertical()) position.y = -item->rect.AnchoredPosition().y;
  contents->SetAnchoredPosition(position);
}
void BaseScroller::FocusOnItem(const ScrollerData& entry) {
  if (const int index = IndexOf(entry); index >= 0) FocusOnItem(index);
}
void BaseScroller::InstantFocusOnItem(const ScrollerData& entry) {
  if (const int index = IndexOf(entry); index >= 0) InstantFocusOnItem(index);
}

Vector2 BaseScroller::ItemStep() const { return items.empty() ? Vector2(0) : items[0]->rect.Size() + itemPadding; }

// Places an item of the list by its index. In a row, the first item begins at endsPadding. In a column, it begins half a gap
// (itemPadding / 2) higher: the templates of columns are laid out for that.
void BaseScroller::SetPosition(Ref<BaseScrollerItem> item, int index) {
  const Vector2 offset = ItemStep() * float(index), size = item->rect.Size(), pivot = item->rect.Pivot();
  const float x = endsPadding + offset.x + size.x * pivot.x;
  const float y = itemPadding / 2 - endsPadding - offset.y - size.y * (1 - pivot.y);
  item->rect.SetAnchoredPosition(ScrollHorizontal() ? Vector2(x, 0) : Vector2(0, y));
}

void BaseScroller::RecalcContentsSize() {
  const Ref<RectTransform> contents = Contents();
  if (!contents || data.empty() || items.empty()) return;
  const Vector2 length = ItemStep() * float(data.size()) + 2 * endsPadding - itemPadding;
  if (ScrollHorizontal()) contents->SetWidth(length.x);
  if (ScrollVertical()) contents->SetHeight(length.y);
}

// ---- lists in a scroll view

void BaseSmoothScroller::Declare(Declaration& d) {
  BaseScroller::Declare(d);
  OPTIONAL(scrollPanel);
}
void BaseSmoothScroller::FindScrollPanel() {
  if (!scrollPanel) scrollPanel = object->Get<ScrollView>();
}
void BaseSmoothScroller::CreateItems() {
  FindScrollPanel();
  BaseScroller::CreateItems();
}

Ref<RectTransform> BaseSmoothScroller::Contents() const { return scrollPanel ? scrollPanel->Content() : nullptr; }
bool BaseSmoothScroller::ScrollHorizontal() const { return scrollPanel && scrollPanel->IsHorizontal(); }
bool BaseSmoothScroller::ScrollVertical() const { return scrollPanel && scrollPanel->IsVertical(); }

void BaseSmoothScroller::AtEnable() {
  BaseScroller::AtEnable();
  if (scrollPanel) scrollPanel->StopMovement();
}
void BaseSmoothScroller::BlockAllScrolling(bool blocked) {
  BaseScroller::BlockAllScrolling(blocked);
  if (scrollPanel) scrollPanel->SetEnabled(!blocked);
}
