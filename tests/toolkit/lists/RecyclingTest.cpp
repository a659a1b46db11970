#include "engine/interface/Controls.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/InfiniteScrollers.h"
using namespace engine;
using namespace world;

namespace {

struct Numbered : BaseScrollerItem {
  bool isSelected = false;
  void InitData() override {}
  void UnloadData() override {}
  bool OnSelected(bool selected) override {
    isSelected = selected;
    return true;
  }
};
REGISTER(Numbered);

struct LongLists : BareInterface {
  static constexpr float step = 110;  // units from one item to the next: they are 100 wide, and 10 apart

  // Makes a window of 600 × 200 units, which shows five to six items. Ten copies of the template show the entries in and around the
  // window.
  // components: JSON such as "InfiniteSwipeScroller": {}
  template <class T> Ref<T> MakeList(const std::string& components) {
    Templates::SetText("test/list", R"({ "rect": ["center", 0, 0, 600, 200], "Image": {}, )" + components + R"(,
      "children": { "Contents": { "rect": ["left", 0, 0, 600, 200], "children": {
        "ItemTemplate": { "rect": ["left", 0, 0, 100, 200], "Numbered": {} } } } } })");
    return Templates::Make("test/list", screens->Canvas()->object)->Get<T>();
  }
  Ref<InfiniteSmoothScroller> MakeSmooth() {
    return MakeList<InfiniteSmoothScroller>(
        R"("InfiniteSmoothScroller": {}, "ScrollView": { "content": "Contents", "horizontal": true, "vertical": false })");
  }
  static std::vector<int> Numbers(int count) {
    std::vector<int> all;
    for (int i = 0; i < count; ++i) all.push_back(i * 10);
    return all;
  }
  // Returns the numbers of the active items from left to right. The selected one has an exclamation mark.
  static std::string Shown(BaseScroller& list) {
    std::map<float, std::string> textsByPosition;
    for (auto& item : list.Items()) {
      if (!item->object->IsSwitchedOn()) continue;
      const bool isSelected = static_cast<Numbered&>(*item).isSelected;
      textsByPosition[item->rect.AnchoredPosition().x] = std::to_string(item->Data<int>()) + (isSelected ? "! " : " ");
    }
    std::string texts;
    for (auto& [x, text] : textsByPosition) texts += text;
    return texts;
  }
};

}  // namespace

TEST_F(LongLists, ItemsAreRecycled) {
  auto list = MakeSmooth();
  list->SetData(Numbers(30));
  list->SetSelected(2, SelectionCallback::Skip);
  EXPECT_EQ(Shown(*list), "0 10 20! 30 40 50 60 70 80 ");
  const Ref<BaseScrollerItem> item = list->GetItem(2);
  list->Contents()->SetAnchoredPosition({-step * 12, 0});
  Frames(2);
  EXPECT_EQ(Shown(*list), "110 120 130 140 150 160 170 180 190 200 ");
  EXPECT_EQ(list->GetItem(12), item) << "the item isn't used again";
  EXPECT_FALSE(list->GetItem(2));
  EXPECT_EQ(list->GetIndexOfItem(item), 12);

  list->SetSelected(ScrollerData(0), SelectionCallback::Skip);  // selects the entry with this data, which is out of sight
  list->Contents()->SetAnchoredPosition({0, 0});
  Frames(2);
  EXPECT_EQ(Shown(*list), "0! 10 20 30 40 50 60 70 80 ");
}

TEST_F(LongLists, InstantFocusShowsTheWholeItem) {
  auto list = MakeSmooth();
  list->SetData(Numbers(30));
  for (const int index : {25, 0, 29}) {
    list->InstantFocusOnItem(index);
    const float position = list->Contents()->AnchoredPosition().x;
    Play(1);
    EXPECT_FLOAT_EQ(list->Contents()->AnchoredPosition().x, position) << "the list moves on";
    ASSERT_TRUE(list->GetItem(index));
    const auto edges = [](const RectTransform& rect) {  // left and right, in pixels
      return Vector2(rect.ToScreen()(rect.Rect().min).x, rect.ToScreen()(rect.Rect().max).x);
    };
    const Vector2 item = edges(list->GetItem(index)->rect), window = edges(list->rect);
    EXPECT_GE(item[0], window[0] - 1) << index;
    EXPECT_LE(item[1], window[1] + 1) << index;
  }
}

TEST_F(LongLists, AShortListDoesntScroll) {
  auto list = MakeSmooth();
  list->SetData(Numbers(30));
  EXPECT_TRUE(list->object->Get<ScrollView>()->IsEnabled());
  list->SetData(Numbers(3));
  EXPECT_EQ(Shown(*list), "0 10 20 ");
  EXPECT_FALSE(list->object->Get<ScrollView>()->IsEnabled());
}

// The workshop's lists are a row below the car, or a column beside it. The window is square here, so that the row and the column
// show the same number of items.
TEST_F(LongLists, ARowBecomesAColumnWhenTheDeviceIsRotated) {
  Templates::SetText("test/shelf", R"({ "rect": ["center", 0, 0, 600, 600], "Image": {}, "InfiniteSmoothScroller": {},
    "ScrollView": { "content": "Contents",
      "horizontal": true, "horizontal@landscape": false, "vertical": false, "vertical@landscape": true },
    "children": { "Contents": { "rect": ["left", 0, 0, 600, 600], "rect@landscape": ["top", 0, 0, 600, 600], "children": {
      "ItemTemplate": { "rect": ["left", 0, 0, 100, 600], "rect@landscape": ["top", 0, 0, 600, 100], "Numbered": {} } } } } })");
  const auto list = Templates::Make("test/shelf", screens->Canvas()->object)->Get<InfiniteSmoothScroller>();
  list->SetData(Numbers(30));
  list->InstantFocusOnItem(13);
  Frames(2);
  const auto rotate = [](bool isPortrait) {
    SetPortrait(isPortrait);
    Frames(3);
  };
  const auto expectPlaces = [&](bool isPortrait) {
    const Vector2 scrolled = list->Contents()->AnchoredPosition();  // item 12 is at the edge; 13, which has the focus, follows it
    EXPECT_NEAR(isPortrait ? -scrolled.x : scrolled.y, 12 * step, 10) << "the list shows other items than before";
    const auto place = [&](int entry) { return list->GetItem(entry) ? list->GetItem(entry)->rect.AnchoredPosition() : Vector2(0); };
    EXPECT_EQ(place(13) - place(12), isPortrait ? Vector2(step, 0) : Vector2(0, -step));
  };
  for (const bool isPortrait : {false, true}) {
    rotate(isPortrait);
    expectPlaces(isPortrait);
  }
  list->object->SetActive(false);  // the list also has to notice rotations while it is hidden
  rotate(false);
  rotate(true);
  list->object->SetActive(true);
  Frames(3);
  expectPlaces(true);
}

TEST_F(LongLists, PagesAreRecycledToo) {
  auto list = MakeList<InfiniteSwipeScroller>(R"("InfiniteSwipeScroller": { "horizontal": true })");
  list->SetData(Numbers(25));
  list->InstantFocusOnItem(20);
  EXPECT_EQ(Shown(*list), "150 160 170 180 190 200! 210 220 230 240 ");
  list->FocusOnItem(2);
  Play(1);
  EXPECT_EQ(Shown(*list), "0 10 20! 30 40 50 60 70 80 90 ");
  EXPECT_TRUE(list->GetFocusedItem()->IsFocused());
  EXPECT_EQ(list->GetFocusedItem()->Data<int>(), 20);
  EXPECT_EQ(std::ranges::count_if(list->Items(), [](auto& item) { return item->IsFocused(); }), 1);
}
