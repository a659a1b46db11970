#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/lists/LoopScroller.h"
#include "toolkit/lists/PaginationModule.h"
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

struct LongLists : Interface {
  LongLists() : Interface(false) { screens->SetEnabled(false); }
  // A window of 600 × 200 with items of 110.
  template <class T> Ref<T> MakeList(const std::string& name, const std::string& fields, const std::string& before = "") {
    Templates::SetText("test/list",
        "{ \"rect\": [\"center\", 0, 0, 600, 200], \"Image\": {}, " + before + "\"" + name + "\": { " + fields +
            " }, \"children\": { \"Contents\": { \"rect\": [\"left\", 0, 0, 600, 200], \"children\": { "
            "\"ItemTemplate\": { \"rect\": [\"left\", 0, 0, 100, 200], \"Numbered\": {} } } } } }");
    return Templates::Make("test/list", screens->Canvas()->object)->Get<T>();
  }
  Ref<InfiniteSmoothScroller> MakeSmooth() {
    return MakeList<InfiniteSmoothScroller>(
        "InfiniteSmoothScroller", "", "\"ScrollView\": { \"content\": \"Contents\", \"horizontal\": true, \"vertical\": false }, ");
  }
  static std::vector<int> Numbers(int count) {
    std::vector<int> all;
    for (int i = 0; i < count; ++i) all.push_back(i * 10);
    return all;
  }
  static std::string Shown(BaseScroller& list) {  // from left to right
    std::map<float, std::string> all;
    for (auto& item : list.Items())
      if (item->object->IsSwitchedOn())
        all[item->rect.AnchoredPosition().x] =
            std::to_string(item->Data<int>()) + (static_cast<Numbered&>(*item).isSelected ? "! " : " ");
    std::string text;
    for (auto& [x, item] : all) text += item;
    return text;
  }
};

}  // namespace

TEST_F(LongLists, ViewsAreRecycled) {
  auto list = MakeSmooth();
  list->SetData(Numbers(30));
  list->SetSelected(2, false);
  EXPECT_EQ(Shown(*list), "0 10 20! 30 40 50 60 70 80 ");
  const Ref<BaseScrollerItem> second = list->GetItem(2);
  list->Contents()->SetAnchoredPosition({-110 * 12, 0});
  Frames(2);
  EXPECT_EQ(Shown(*list), "110 120 130 140 150 160 170 180 190 200 ");
  EXPECT_EQ(list->GetItem(12), second);
  EXPECT_FALSE(list->GetItem(2));
  EXPECT_EQ(list->GetIndexOfItem(second), 12);
  list->SetSelected(ScrollerData(0), false);  // outside the view
  list->Contents()->SetAnchoredPosition({0, 0});
  Frames(2);
  EXPECT_EQ(Shown(*list), "0! 10 20 30 40 50 60 70 80 ");
  list->InstantFocusOnItem(25);
  Frames(2);
  EXPECT_TRUE(list->GetItem(25));
  for (const int end : {0, 29}) {  // without moving any further
    list->InstantFocusOnItem(end);
    const float position = list->Contents()->AnchoredPosition().x;
    Play(1);
    EXPECT_FLOAT_EQ(list->Contents()->AnchoredPosition().x, position) << end;
    const RectTransform& row = list->GetItem(end)->rect;
    const float left = row.ToScreen()(row.Rect().min).x - 240;  // in the window of 600
    EXPECT_GT(left, -1) << "the whole item is visible";
    EXPECT_LT(left, 501) << "the whole item is visible";
  }
  list->SetData(Numbers(3));
  EXPECT_EQ(Shown(*list), "0 10 20 ");
  EXPECT_FALSE(list->object->Get<ScrollView>()->IsEnabled());  // nothing to scroll
}

// Like the workshop's lists: a row below the car, or a column beside it.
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
    Screen::SetDeviceSize(isPortrait ? 1080 : 1920, isPortrait ? 1920 : 1080);
    Frames(3);
  };
  const auto expectPlaces = [&](bool isPortrait) {
    const Vector2 scrolled = list->Contents()->AnchoredPosition();
    EXPECT_NEAR(isPortrait ? -scrolled.x : scrolled.y, 12 * 110, 10) << "the visible items stay in view";
    const auto place = [&](int entry) { return list->GetItem(entry) ? list->GetItem(entry)->rect.AnchoredPosition() : Vector2(0); };
    EXPECT_EQ(place(13) - place(12), isPortrait ? Vector2(110, 0) : Vector2(0, -110));
  };
  for (const bool isPortrait : {false, true}) {
    rotate(isPortrait);
    expectPlaces(isPortrait);
  }
  list->object->SetActive(false);
  rotate(false);
  rotate(true);
  list->object->SetActive(true);
  Frames(3);
  expectPlaces(true);
}

TEST_F(LongLists, PagesAreRecycledToo) {
  auto list = MakeList<InfiniteSwipeScroller>("InfiniteSwipeScroller", "\"horizontal\": true");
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

TEST_F(LongLists, LoopsWrapAround) {
  Templates::SetText("test/loop",
      "{ \"rect\": [\"center\", 0, 0, 400, 200], \"Image\": {}, \"LoopScroller\": { \"childsRectTransform\": \"*\" }, "
      "\"children\": { "
      "\"A\": { \"rect\": [\"center\", 0, 0, 400, 200] }, \"B\": { \"rect\": [\"center\", 400, 0, 400, 200] }, \"C\": { \"rect\": "
      "[\"center\", 800, 0, 400, 200] } } }");
  auto loop = Templates::Make("test/loop", screens->Canvas()->object)->Get<LoopScroller>();
  std::string focusedChildren;
  for (float distance : {60.f, 180.f, -180.f, -180.f}) {
    Input::TouchDown(0, {540, 960});
    Frames(2);
    for (int i = 1; i <= 6; ++i) {
      Input::TouchMove(0, {540 + distance * float(i) / 6, 960});
      Frames();
    }
    Input::TouchUp(0);
    Play(.5);
    focusedChildren += std::to_string(loop->FocusedChildIndex());
    EXPECT_EQ(RectOf(*loop->object->Children()[size_t(loop->FocusedChildIndex())]).AnchoredPosition().x, 0);
  }
  EXPECT_EQ(focusedChildren, "0102");
}

TEST_F(LongLists, DotsSlideWithThePage) {
  auto dots = Templates::Make("widgets/pagination", screens->Canvas()->object)->Get<PaginationModule>();
  auto row = [&] {  // * is the page, . a small one
    std::string all;
    Play(.3);
    for (auto& dot : dots->object->All<PaginationDot>(Scope::Descendants)) {
      if (dot->rect.parts.graphic->GetColor() == Color{1, 1, 1}) all += "*";
      else all += dot->rect.LocalScale().x < 1 ? "." : "o";
    }
    return all;
  };
  dots->SetPageCount(5);
  dots->SetPageIndex(4);
  EXPECT_EQ(row(), "oooo*");
  dots->SetPageCount(12);
  dots->SetPageIndex(0);
  EXPECT_EQ(row(), "*ooooo.");
  for (int page = 1; page <= 6; ++page) dots->SetPageIndex(page);
  EXPECT_EQ(row(), ".oooo*.");
  dots->SetPageIndex(50);
  EXPECT_EQ(row(), ".ooooo*");
  dots->SetPageCount(0);
  EXPECT_EQ(row(), "");
}
