// Lists in which a few items are recycled for the entries in view. The entries are the numbers 0, 10, 20 and so on.
#include "engine/interface/Controls.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/InfiniteScrollers.h"

using namespace engine;
using namespace world;

namespace {

struct NumberItem : BaseScrollerItem {
  bool isSelected = false;
  void InitData() override {}
  void UnloadData() override {}
  bool OnSelected(bool selected) override {
    isSelected = selected;
    return true;
  }
};
REGISTER(NumberItem);

// Lists with a window of 600 × 200 units, which shows five to six items. Ten items stand in and around the window.
struct LongLists : BareInterface {
  static constexpr float step = 110;  // units from one item to the next: they are 100 wide, and 10 apart

  // components: JSON such as "InfiniteSwipeScroller": {}
  template <class T> Ref<T> MakeList(const std::string& components) {
    Templates::SetText("test/list", R"({ "rect": ["center", 0, 0, 600, 200], "Image": {}, )" + components + R"(,
      "children": { "Contents": { "rect": ["left", 0, 0, 600, 200], "children": {
        "ItemTemplate": { "rect": ["left", 0, 0, 100, 200], "NumberItem": {} } } } } })");
    return Templates::Make("test/list", screens->Canvas()->object)->Get<T>();
  }
  static std::vector<int> Numbers(int count) {
    std::vector<int> all;
    for (int i = 0; i < count; ++i) all.push_back(i * 10);
    return all;
  }
  // Returns the numbers of the active items from left to right. The selected one has an exclamation mark.
  static std::string ShownNumbers(BaseScroller& list) {
    std::map<float, std::string> textsByPosition;
    for (auto& item : list.Items()) {
      if (!item->object->IsSwitchedOn()) continue;
      const bool isSelected = static_cast<NumberItem&>(*item).isSelected;
      textsByPosition[item->rect.AnchoredPosition().x] = std::to_string(item->Data<int>()) + (isSelected ? "! " : " ");
    }
    std::string texts;
    for (auto& [x, text] : textsByPosition) texts += text;
    return texts;
  }
};

// A row of 30 entries in a scroll view.
struct LongRow : LongLists {
  const Ref<InfiniteSmoothScroller> list = MakeList<InfiniteSmoothScroller>(
      R"("InfiniteSmoothScroller": {}, "ScrollView": { "content": "Contents", "horizontal": true, "vertical": false })");

  LongRow() { list->SetData(Numbers(30)); }
  void ScrollTo(int index) {  // shows this entry as the first in view
    list->Contents()->SetAnchoredPosition({-step * float(index), 0});
    Frames(2);
  }
};

}  // namespace

TEST_F(LongRow, RecyclesItemsThatLeaveTheView) {
  EXPECT_EQ(ShownNumbers(*list), "0 10 20 30 40 50 60 70 80 ");
  const Ref<BaseScrollerItem> item = list->GetItem(2);
  ScrollTo(12);
  EXPECT_EQ(ShownNumbers(*list), "110 120 130 140 150 160 170 180 190 200 ");
  EXPECT_FALSE(list->GetItem(2));
  EXPECT_EQ(list->GetItem(12), item) << "the item isn't used again";
  EXPECT_EQ(list->GetIndexOfItem(item), 12);
}

TEST_F(LongRow, OnlyTheSelectedEntryLooksSelected) {
  list->SetSelected(2, SelectionCallback::Skip);
  EXPECT_EQ(ShownNumbers(*list), "0 10 20! 30 40 50 60 70 80 ");
  ScrollTo(12);
  EXPECT_EQ(ShownNumbers(*list), "110 120 130 140 150 160 170 180 190 200 ");
}

TEST_F(LongRow, AnEntryOutOfSightCanBeSelected) {
  ScrollTo(12);
  list->SetSelected(ScrollerData(0), SelectionCallback::Skip);  // the entry with this data
  ScrollTo(0);
  EXPECT_EQ(ShownNumbers(*list), "0! 10 20 30 40 50 60 70 80 ");
}

TEST_F(LongRow, InstantFocusShowsTheWholeItem) {
  const auto leftEdge = [](const RectTransform& rect) { return rect.ToScreen()(rect.Rect().min).x; };
  const auto rightEdge = [](const RectTransform& rect) { return rect.ToScreen()(rect.Rect().max).x; };
  for (const int index : {25, 0, 29}) {
    list->InstantFocusOnItem(index);
    const float position = list->Contents()->AnchoredPosition().x;
    Play(1);
    EXPECT_FLOAT_EQ(list->Contents()->AnchoredPosition().x, position) << "the list moves on";
    ASSERT_TRUE(list->GetItem(index));
    const RectTransform& item = list->GetItem(index)->rect;
    constexpr float tolerance = 1;  // pixel
    EXPECT_GE(leftEdge(item), leftEdge(list->rect) - tolerance) << index;
    EXPECT_LE(rightEdge(item), rightEdge(list->rect) + tolerance) << index;
  }
}

TEST_F(LongRow, ScrollsOnlyIfItIsLongerThanTheWindow) {
  EXPECT_TRUE(list->object->Get<ScrollView>()->IsEnabled());
  list->SetData(Numbers(3));
  EXPECT_EQ(ShownNumbers(*list), "0 10 20 ");
  EXPECT_FALSE(list->object->Get<ScrollView>()->IsEnabled());
}

// ---- rotations

namespace {

// The workshop's lists are a row below the car, or a column beside it. The window is square here, so that the row and the column
// show the same number of items.
struct Shelf : LongLists {
  Ref<InfiniteSmoothScroller> list;

  Shelf() {
    Templates::SetText("test/shelf", R"({ "rect": ["center", 0, 0, 600, 600], "Image": {}, "InfiniteSmoothScroller": {},
      "ScrollView": { "content": "Contents",
        "horizontal": true, "horizontal@landscape": false, "vertical": false, "vertical@landscape": true },
      "children": { "Contents": { "rect": ["left", 0, 0, 600, 600], "rect@landscape": ["top", 0, 0, 600, 600], "children": {
        "ItemTemplate": { "rect": ["left", 0, 0, 100, 600], "rect@landscape": ["top", 0, 0, 600, 100], "NumberItem": {} } } } } })");
    list = Templates::Make("test/shelf", screens->Canvas()->object)->Get<InfiniteSmoothScroller>();
    list->SetData(Numbers(30));
    list->InstantFocusOnItem(13);  // scrolls to entry 12, just before the given entry
    Frames(2);
  }
  static void Rotate(bool isPortrait) {
    SetPortrait(isPortrait);
    Frames(3);
  }
  Vector2 PlaceOf(int index) { return list->GetItem(index) ? list->GetItem(index)->rect.AnchoredPosition() : Vector2(0); }

  void ExpectRow() {
    EXPECT_NEAR(-list->Contents()->AnchoredPosition().x, 12 * step, 10) << "the list shows other items than before";
    EXPECT_EQ(PlaceOf(13) - PlaceOf(12), Vector2(step, 0));
  }
  void ExpectColumn() {
    EXPECT_NEAR(list->Contents()->AnchoredPosition().y, 12 * step, 10) << "the list shows other items than before";
    EXPECT_EQ(PlaceOf(13) - PlaceOf(12), Vector2(0, -step));
  }
};

}  // namespace

TEST_F(Shelf, ARowBecomesAColumnAndBack) {
  Rotate(/*isPortrait=*/false);
  ExpectColumn();
  Rotate(/*isPortrait=*/true);
  ExpectRow();
}

TEST_F(Shelf, AHiddenListAlsoReactsToRotations) {
  list->object->SetActive(false);
  Rotate(/*isPortrait=*/false);
  Rotate(/*isPortrait=*/true);
  list->object->SetActive(true);
  Frames(3);
  ExpectRow();
}

// ---- pages

TEST_F(LongLists, PagesAreRecycledToo) {
  const auto list = MakeList<InfiniteSwipeScroller>(R"("InfiniteSwipeScroller": { "horizontal": true })");
  list->SetData(Numbers(25));
  list->InstantFocusOnItem(20);
  EXPECT_EQ(ShownNumbers(*list), "150 160 170 180 190 200! 210 220 230 240 ");
  list->FocusOnItem(2);
  Play(1);
  EXPECT_EQ(ShownNumbers(*list), "0 10 20! 30 40 50 60 70 80 90 ");
  EXPECT_EQ(list->GetFocusedItem()->Data<int>(), 20);
  EXPECT_TRUE(list->GetFocusedItem()->IsFocused());
  EXPECT_EQ(std::ranges::count_if(list->Items(), [](auto& item) { return item->IsFocused(); }), 1);
}
