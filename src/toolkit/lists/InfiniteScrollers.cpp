#include "toolkit/lists/InfiniteScrollers.h"
#include "core/WrapIndex.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

REGISTER(InfiniteSmoothScroller);
REGISTER(InfiniteSwipeScroller);

// ---- common to both

template <class Scroller> void Recycling<Scroller>::Declare(Declaration& d) {
  Scroller::Declare(d);
  FIELD(liveItems);
}

template <class Scroller> void Recycling<Scroller>::CreateItems() {
  Scroller::CreateItems();
  indices.resize(size_t(liveItems), -1);
}

template <class Scroller> Ref<BaseScrollerItem> Recycling<Scroller>::GetItem(int index) const {
  if (index < 0) return nullptr;
  const auto slot = std::ranges::find(indices, index);
  return slot == indices.end() ? nullptr : Scroller::GetItem(int(slot - indices.begin()));
}
template <class Scroller> int Recycling<Scroller>::GetIndexOfItem(Ref<BaseScrollerItem> item) const {
  const size_t slot = size_t(std::ranges::find(this->items, item) - this->items.begin());
  return slot < std::min(indices.size(), this->items.size()) ? indices[slot] : -1;
}
// Called by SetItemData of the subclasses, which know whether the entry is selected.
template <class Scroller> void Recycling<Scroller>::ShowEntry(int slot, int dataIndex, bool isSelected) {
  const Ref<BaseScrollerItem> item = this->items[size_t(slot)];
  this->SetPosition(item, dataIndex);
  item->SetData(this->data[size_t(dataIndex)]);
  item->OnSelected(isSelected);
}
template class Recycling<BaseSmoothScroller>;
template class Recycling<BaseSwipeScroller>;

// ---- lists in a scroll view

void InfiniteSmoothScroller::AtCreation() {
  Recycling::AtCreation();
  // A hidden list also has to react to rotations.
  ResponsiveOrientationTrigger::OnChanged.Add<&InfiniteSmoothScroller::OnOrientationChanged>(this);
}

// Called when the device is rotated. The layout for the new orientation has moved all items to the same place. Arranges them again,
// with the same entry in front.
void InfiniteSmoothScroller::OnOrientationChanged(bool) {
  if (!scrollIndex) return;
  const int first = *scrollIndex;
  RearrangeItems();
  if (first > 0) InstantFocusOnItem(first + 1);  // this shows first + 1 as the second entry in view, and so `first` as the first
  else if (auto contents = Contents()) contents->SetAnchoredPosition({0, 0});
  scrollIndex = first;
}
void InfiniteSmoothScroller::AtEnable() {
  Recycling::AtEnable();
  if (ResetScrollOnEnable) scrollIndex.reset();
}

void InfiniteSmoothScroller::OnDataSet() {
  if (scrollPanel) scrollPanel->SetEnabled(true);
  contentLargeEnoughToScroll = true;  // stays true until RearrangeItems has measured the new content
  if (auto contents = Contents()) contents->SetAnchoredPosition({0, 0});
  Recycling::OnDataSet();
  ForceRefreshScroll();  // stops the movement
  scrollIndex = 0;
  RearrangeItems();
}

void InfiniteSmoothScroller::EnableScrollingIfNeeded() {
  const Ref<RectTransform> contents = Contents();
  if (!contents) return;
  const int axis = ScrollHorizontal() ? 0 : 1;
  contentLargeEnoughToScroll = contents->Size()[axis] > scrollPanel->Viewport().Size()[axis];
  if (scrollPanel->IsEnabled() == contentLargeEnoughToScroll) return;
  scrollPanel->SetEnabled(contentLargeEnoughToScroll);
  if (!contentLargeEnoughToScroll) contents->SetAnchoredPosition({0, 0});
}

void InfiniteSmoothScroller::RearrangeItems() {
  if (data.empty() || items.empty()) return;
  RecalcContentsSize();
  EnableScrollingIfNeeded();
  scrollIndex = std::max(scrollIndex.value_or(0), 0);
  const int slots = int(items.size());
  // Items also exist for some entries before the first visible one, so these indices can be negative, or exceed the last entry.
  const int firstWithItem = *scrollIndex - ScrollIndexOffset();
  for (int index = firstWithItem; index < firstWithItem + slots; ++index) {
    const int slot = WrapIndex(index, slots);
    indices[size_t(slot)] = index;
    if (index >= 0 && index < int(data.size())) SetItemData(slot, index);
    else items[size_t(slot)]->SetData(nullptr);
  }
}

void InfiniteSmoothScroller::EachFrame() {
  const Ref<RectTransform> contents = Contents();
  if (data.empty() || !contents) return;
  if (!scrollIndex) return RearrangeItems();
  const Vector2 position = contents->AnchoredPosition(), step = ItemStep();
  const int current = ScrollHorizontal() ? IndexAt(-position.x, step.x) : IndexAt(position.y, step.y);
  if (current == scrollIndex || current >= int(data.size())) return;
  scrollIndex = current;
  RearrangeItems();
}

void InfiniteSmoothScroller::InstantFocusOnItem(int index) {
  const Ref<RectTransform> contents = Contents();
  if (items.empty() || !contents || !contentLargeEnoughToScroll) return;
  scrollIndex = index;  // approximate: the first visible entry is the one before `index`. EachFrame corrects scrollIndex.
  RearrangeItems();

  const Vector2 offset = ItemStep() * float(index - 1);  // position of the entry before the requested one
  const Vector2 maxScroll = contents->Size() - scrollPanel->Viewport().Size();
  const float x = Clamp(endsPadding + offset.x, 0.f, maxScroll.x);
  const float y = Clamp(endsPadding / 2 + offset.y, 0.f, maxScroll.y);  // columns have a smaller padding, see SetPosition
  contents->SetAnchoredPosition({ScrollHorizontal() ? -x : 0, ScrollVertical() ? y : 0});
}

// An entry without an item is selected without a callback. Its item will be marked as selected once it scrolls into view.
void InfiniteSmoothScroller::SetSelected(const ScrollerData& entry, bool sendCallback) {
  if (Ref<BaseScrollerItem> item = GetItem(entry)) OnItemClicked(item, sendCallback);
  else if (!data.empty()) currentlySelected = IndexOf(entry);
}

// ---- one entry at a time

// Doesn't call the base class, which would return to the first entry if ResetScrollOnEnable is set.
void InfiniteSwipeScroller::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&BaseSwipeScroller::TriggerResponse>(this); }

void InfiniteSwipeScroller::OnDataSet() {
  Recycling::OnDataSet();
  ForceRefreshScroll();
}

void InfiniteSwipeScroller::SetScrollTarget(int newIndex) {
  const std::optional<int> previousTarget = targetIndex;
  Recycling::SetScrollTarget(newIndex);
  if (targetIndex != previousTarget) RearrangeItems();
}
void InfiniteSwipeScroller::InstantFocusOnItem(int index) {
  Recycling::InstantFocusOnItem(index);
  RearrangeItems();
}

void InfiniteSwipeScroller::RearrangeItems() {
  if (data.empty() || items.empty()) return;
  RecalcContentsSize();
  const int begin = std::max(targetIndex.value_or(0) - liveItems / 2, 0);  // the target gets the item in the middle
  const int end = std::min(begin + liveItems, int(data.size()));
  for (int index = begin; index < end; ++index) {
    const int slot = index % int(items.size());
    indices.at(size_t(slot)) = index;
    SetItemData(slot, index);
  }
}

float InfiniteSwipeScroller::GetItemSmallestOffset() const {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  if (items.empty() || !screens) return 0;
  float minOffset = Infinity;
  for (auto& item : items)
    minOffset = std::min(minOffset, std::abs(item->rect.Position().x - screens->Canvas()->rect.Position().x));
  return minOffset;
}
