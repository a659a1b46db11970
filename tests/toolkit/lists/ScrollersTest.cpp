#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/BaseSwipeScroller.h"
using namespace engine;
using namespace world;

namespace {

struct Item : BaseScrollerItem {
  static inline std::string log;  // "+a-a": an item has shown "a", and released it. Each list that a test makes begins a new log.
  bool refuses = false;
  bool isSelected = false;
  std::string shown;
  void InitData() override {
    shown = Data<std::string>();
    log += "+" + shown;
  }
  void UnloadData() override {
    if (shown.empty()) return;
    log += "-" + shown;
    shown.clear();
  }
  bool OnSelected(bool selected) override {
    if (refuses && selected) return false;
    isSelected = selected;
    return true;
  }
};
REGISTER(Item);  // so that the list's template can create it

struct SwipeScroller : BaseSwipeScroller {};
REGISTER(SwipeScroller);

struct Scrollers : BareInterface {
  // Makes a window of 400 × 200 in the middle of the screen; its items are as large. fields: JSON of the scroller's fields
  Ref<SwipeScroller> MakeScroller(const std::string& fields = R"("horizontal": true)") {
    Templates::SetText(
        "test/scroller", R"({ "rect": ["center", 0, 0, 400, 200], "Image": {}, "SwipeScroller": { )" + fields + R"( },
      "children": { "Contents": { "rect": ["left", 0, 0, 400, 200], "children": {
        "ItemTemplate": { "rect": ["left", 0, 0, 390, 200], "Button": {}, "Item": { "button": "." }, "Image": {} } } } } })");
    Item::log = "";
    Ref<SwipeScroller> made = Templates::Make("test/scroller", screens->Canvas()->object)->Get<SwipeScroller>();
    made->onItemSelectedCallback = {
        made.Get(), [this](ScrollerData data) { selected += (data ? data.As<std::string>() : "none") + " "; }};
    return made;
  }
  static void Swipe(Vector2 by, int frames = 4) {
    Drag(by, frames);
    Input::TouchUp(0);
    Play(1);
  }
  static std::vector<std::string> Letters(int count) {
    std::vector<std::string> all;
    for (int i = 0; i < count; ++i) all.push_back(std::string(1, char('a' + i)));
    return all;
  }
  std::string selected;
};

}  // namespace

TEST_F(Scrollers, ItemsFollowTheData) {
  auto list = MakeScroller();
  list->SetData(Letters(3));
  EXPECT_EQ(Item::log, "+a+b+c");
  UIScreenManager::LanguageChanged();
  EXPECT_EQ(Item::log, "+a+b+c+a+b+c") << "visible items are refreshed";
  list->SetData(std::vector<std::string>{"b", "c"});
  EXPECT_EQ(list->Items().size(), 3);
  EXPECT_FALSE(list->Items()[2]->object->IsSwitchedOn());
  EXPECT_FALSE(list->GetItem(2)) << "there is no third entry";
  EXPECT_EQ(list->GetItem<Item>(ScrollerData(std::string("c")))->shown, "c");
  list->SetData(std::vector<ScrollerData>{});
  for (auto& item : list->Items()) EXPECT_FALSE(item->object->IsSwitchedOn() || item->Data());
}

TEST_F(Scrollers, OneItemIsSelectedAtATime) {
  auto list = MakeScroller();
  list->SetData(Letters(3));
  Tap(middle);  // the first item's button; a second click selects it again
  Tap(middle);
  list->SetSelected(2, SelectionCallback::Send);
  EXPECT_EQ(selected, "a a c ");
  EXPECT_EQ(list->CurrentlySelected(), 2);
  EXPECT_FALSE(list->GetItem<Item>(0)->isSelected);
}

TEST_F(Scrollers, AnItemCanRefuseToBeSelected) {
  auto list = MakeScroller();
  list->SetData(Letters(3));
  list->SetSelected(2, SelectionCallback::Send);
  list->GetItem<Item>(1)->refuses = true;
  list->SetSelected(1, SelectionCallback::Send);
  EXPECT_EQ(selected, "c ");
  EXPECT_EQ(list->CurrentlySelected(), 2);
}

TEST_F(Scrollers, ASecondClickClearsARememberedSelection) {
  auto list = MakeScroller(R"("horizontal": true, "selectionIsRemembered": true)");
  list->SetData(Letters(2));
  list->SetSelected(1, SelectionCallback::Send);
  list->SetSelected(1, SelectionCallback::Send);
  EXPECT_EQ(selected, "b none ");
  EXPECT_EQ(list->CurrentlySelected(), -1);
}

TEST_F(Scrollers, ASwipeTurnsOnePage) {
  auto list = MakeScroller();
  list->SetData(Letters(5));
  const auto expectPage = [&](int page) {  // pages are 400 units apart
    EXPECT_EQ(list->CurrentIndex(), page);
    EXPECT_NEAR(list->Contents()->AnchoredPosition().x, -400 * page, .5f);
  };
  constexpr float shortestSwipe = 20;  // pixels
  Swipe({-shortestSwipe - 1, 0});
  expectPage(1);
  Swipe({-900, 0}, 20);  // a long swipe also turns only one page
  expectPage(2);
  Swipe({shortestSwipe - 1, 0});
  expectPage(2);
  list->FocusOnItem(4);
  Play(1);
  Swipe({-300, 0});  // beyond the last page
  expectPage(4);
  EXPECT_TRUE(list->GetFocusedItem()->IsFocused());
  EXPECT_FALSE(list->GetItem(3)->IsFocused());
  list->InstantFocusOnItem(ScrollerData(std::string("b")));
  expectPage(1);
}

TEST_F(Scrollers, ThePageFollowsTheFinger) {
  auto list = MakeScroller();
  list->SetData(Letters(5));
  list->InstantFocusOnItem(4);
  const float start = list->Contents()->AnchoredPosition().x;
  Input::TouchDown(0, middle);
  for (const float x : {-40.f, -100.f, 100.f}) {  // twice to the left, then to the right, in one drag
    Input::TouchMove(0, middle + Vector2(x, 0));
    Frames(2);
  }
  EXPECT_GT(list->Contents()->AnchoredPosition().x, start) << "it is further to the right";
  Input::TouchUp(0);
}

TEST_F(Scrollers, AListBlockedDuringADragMovesToItsPage) {
  auto list = MakeScroller();
  list->SetData(Letters(3));
  Drag({-100, 0}, 4);
  list->BlockAllScrolling(true);
  Input::TouchUp(0);
  Play(1);
  EXPECT_NEAR(list->Contents()->AnchoredPosition().x, 0, .5f) << "the list stands between two pages";
}

TEST_F(Scrollers, ArrowKeysTurnPages) {
  screens->SetEnabled(true);  // otherwise no keys are handled
  Play(3);
  auto list = MakeScroller();
  list->SetData(Letters(3));
  for (auto& item : list->Items()) item->object->Get<Button>()->SetEnabled(false);  // otherwise the keys would move between them
  std::vector<int> pages;                                                           // the visible page after each key
  // The first key only shows which control has the focus.
  for (const Key key : {Key::Up, Key::Right, Key::Right, Key::Right, Key::Left}) {
    Input::KeyDown(key);
    Input::KeyUp(key);
    Play(1);
    pages.push_back(list->CurrentIndex());
  }
  EXPECT_EQ(pages, (std::vector{0, 1, 2, 2, 1}));
}

TEST_F(Scrollers, TheWheelAndTwoFingersTurnPages) {
  auto list = MakeScroller();
  list->SetData(Letters(9));
  Input::MouseMove(middle);
  // Returns the page after some movements, one per frame. A whole notch turns a page; the next one follows after a quarter of a
  // second.
  const auto after = [&](Vector2 notches, int times) {
    for (int i = 0; i < times; ++i) {
      Input::Wheel(notches);
      Frames();
    }
    Play(1);
    return list->CurrentIndex();
  };
  EXPECT_EQ(after({0, -1}, 1), 1);
  EXPECT_EQ(after({0, 1}, 1), 0);
  EXPECT_EQ(after({.25f, 0}, 3), 0) << "three quarters of a notch turn no page";
  EXPECT_EQ(after({.25f, .1f}, 20), 2) << "0.3 s should turn two pages";
  list->rect.object->Parent()->Add<ScrollView>();
  EXPECT_EQ(after({0, -1}, 1), 2) << "the scroll view around the list moves down";
  EXPECT_EQ(after({1, 0}, 1), 3);
}
