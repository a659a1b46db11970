#include "toolkit/lists/InfiniteScrollers.h"
#include "core/WrapIndex.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/ScrollView.h"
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

template <class Scroller> int Recycling<Scroller>::SlotOf(int index) const {
  const auto slot = std::ranges::find(indices, index);
  return slot == indices.end() ? -1 : int(slot - indices.begin());
}

template <class Scroller> int Recycling<Scroller>::GetIndexOfItem(Ref<BaseScrollerItem> item) const {
  const auto found = std::ranges::find(this->items, item);
  const bool showsEntry = found != this->items.end() && item->Data();
  return showsEntry ? indices[size_t(found - this->items.begin())] : -1;
}

template <class Scroller> void Recycling<Scroller>::SetItemData(int slot, int index) {
  const Ref<BaseScrollerItem> item = this->items[size_t(slot)];
  const bool exists = index >= 0 && index < int(this->data.size());
  indices[size_t(slot)] = exists ? index : -1;
  if (!exists) return item->SetData(nullptr);
  this->SetPosition(item, index);
  item->SetData(this->data[size_t(index)]);
  item->OnSelected(LooksSelected(index));
}

template class Recycling<BaseSmoothScroller>;
template class Recycling<BaseSwipeScroller>;

// ---- lists in a scroll view

void InfiniteSmoothScroller::Declare(Declaration& d) {
  Recycling::Declare(d);
  FIELD(scrollOffsetIndex);
}

void InfiniteSmoothScroller::AtCreation() {
  // A hidden list also has to react to rotations.
  ResponsiveOrientationTrigger::OnChanged.Add<&InfiniteSmoothScroller::OnOrientationChanged>(this);
}

// The layout for the new orientation has moved all items to the same place. Arranges them again, with the same entry in front.
void InfiniteSmoothScroller::OnOrientationChanged(bool) {
  const int first = scrollIndex;
  RearrangeItems();
  if (first > 0) InstantFocusOnItem(first + 1);  // the second entry in view
  else Contents()->SetAnchoredPosition({0, 0});
}

void InfiniteSmoothScroller::OnDataSet() {
  scrollPanel->StopMovement();
  Contents()->SetAnchoredPosition({0, 0});
  Recycling::OnDataSet();
  scrollIndex = 0;
  RearrangeItems();
}

void InfiniteSmoothScroller::RearrangeItems() {
  if (data.empty() || items.empty()) return;
  RecalcContentsSize();
  EnableScrollingIfNeeded();
  // One item or more stand before the first visible one, so that scrolling back shows no gap. So some of these indices can be
  // negative, or exceed the last entry.
  const int begin = scrollIndex - 1 - scrollOffsetIndex;
  const int slots = int(items.size());
  for (int index = begin; index < begin + slots; ++index) SetItemData(WrapIndex(index, slots), index);
}

void InfiniteSmoothScroller::EnableScrollingIfNeeded() {
  const int axis = ScrollHorizontal() ? 0 : 1;
  contentLargeEnoughToScroll = Contents()->Size()[axis] > scrollPanel->Viewport().Size()[axis];
  if (scrollPanel->IsEnabled() == contentLargeEnoughToScroll) return;
  scrollPanel->SetEnabled(contentLargeEnoughToScroll);
  if (!contentLargeEnoughToScroll) Contents()->SetAnchoredPosition({0, 0});
}

int InfiniteSmoothScroller::FirstIndexInView() const {
  const Vector2 position = Contents()->AnchoredPosition();
  const Vector2 step = ItemStep();
  return ScrollHorizontal() ? IndexAt(-position.x, step.x) : IndexAt(position.y, step.y);
}

void InfiniteSmoothScroller::EachFrame() {
  if (data.empty()) return;
  const int first = FirstIndexInView();
  if (first == scrollIndex || first >= int(data.size())) return;
  scrollIndex = first;
  RearrangeItems();
}

void InfiniteSmoothScroller::InstantFocusOnItem(int index) {
  if (items.empty() || !contentLargeEnoughToScroll) return;
  RecalcContentsSize();  // the items may have been resized since they were arranged
  const Vector2 maxScroll = Contents()->Size() - scrollPanel->Viewport().Size();
  const Vector2 offset = ItemStep() * float(index - 1);  // position of the entry before the requested one
  const float x = Clamp(endsPadding + offset.x, 0.f, maxScroll.x);
  const float y = Clamp(endsPadding / 2 + offset.y, 0.f, maxScroll.y);  // columns have a smaller padding, see SetPosition
  Contents()->SetAnchoredPosition({ScrollHorizontal() ? -x : 0, ScrollVertical() ? y : 0});
  scrollIndex = FirstIndexInView();
  RearrangeItems();
}

// ---- one entry at a time

void InfiniteSwipeScroller::MoveFocus(int index) {
  Recycling::MoveFocus(index);
  RearrangeItems();
}

void InfiniteSwipeScroller::RearrangeItems() {
  if (data.empty() || items.empty()) return;
  RecalcContentsSize();
  const int begin = std::max(CurrentIndex() - liveItems / 2, 0);  // the target gets the item in the middle
  const int end = std::min(begin + liveItems, int(data.size()));
  for (int index = begin; index < end; ++index) SetItemData(index % int(items.size()), index);
}

float InfiniteSwipeScroller::GetItemSmallestOffset() const {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  if (items.empty() || !screens) return 0;
  float minOffset = Infinity;
  for (auto& item : items)
    minOffset = std::min(minOffset, std::abs(item->rect.Position().x - screens->Canvas()->rect.Position().x));
  return minOffset;
}
