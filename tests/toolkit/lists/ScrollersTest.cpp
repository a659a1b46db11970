// Lists that turn page by page, and what all lists have in common: items and selection.
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/BaseSwipeScroller.h"

using namespace engine;
using namespace world;

namespace {

struct TextItem : BaseScrollerItem {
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
REGISTER(TextItem);

struct SwipeScroller : BaseSwipeScroller {};
REGISTER(SwipeScroller);

struct Scrollers : BareInterface {
  static constexpr float pageWidth = 400;  // units
  std::string selected;                    // the entries that were reported as selected, in this order

  // Makes a window of 400 × 200 units in the middle of the screen, which shows one entry at a time. The entries are a, b, c and so
  // on. options: JSON of further fields of the scroller
  Ref<SwipeScroller> MakeScroller(int entries, const std::string& options = "") {
    Templates::SetText("test/scroller",
        R"({ "rect": ["center", 0, 0, 400, 200], "Image": {}, "SwipeScroller": { "horizontal": true, )" + options + R"( },
      "children": { "Contents": { "rect": ["left", 0, 0, 400, 200], "children": {
        "ItemTemplate": { "rect": ["left", 0, 0, 390, 200], "Button": {}, "TextItem": { "button": "." }, "Image": {} } } } } })");
    TextItem::log = "";
    const Ref<SwipeScroller> list = Templates::Make("test/scroller", screens->Canvas()->object)->Get<SwipeScroller>();
    list->onItemSelectedCallback = {
        list.Get(), [this](ScrollerData entry) { selected += (entry ? entry.As<std::string>() : "none") + " "; }};
    std::vector<std::string> letters;
    for (int i = 0; i < entries; ++i) letters.push_back(std::string(1, char('a' + i)));
    list->SetData(letters);
    return list;
  }
};

}  // namespace

// ---- items

TEST_F(Scrollers, ItemsFollowTheData) {
  const auto list = MakeScroller(3);
  EXPECT_EQ(TextItem::log, "+a+b+c");
  list->SetData(std::vector<std::string>{"b", "c"});
  EXPECT_EQ(list->GetItem<TextItem>(ScrollerData(std::string("c")))->shown, "c");
  EXPECT_FALSE(list->GetItem(2)) << "there is no third entry";
  EXPECT_EQ(list->Items().size(), 3) << "items are kept for longer lists";
  EXPECT_FALSE(list->Items()[2]->object->IsSwitchedOn());
  list->SetData(std::vector<ScrollerData>{});
  for (auto& item : list->Items()) EXPECT_FALSE(item->object->IsSwitchedOn() || item->Data());
}

TEST_F(Scrollers, ItemsAreRefreshedWhenTheLanguageChanges) {
  MakeScroller(3);
  TextItem::log.clear();
  UIScreenManager::LanguageChanged();
  EXPECT_EQ(TextItem::log, "+a+b+c");
}

// ---- selection

TEST_F(Scrollers, OneItemIsSelectedAtATime) {
  const auto list = MakeScroller(3);
  Tap(middle);  // the first item's button
  list->SetSelected(2, SelectionCallback::Send);
  EXPECT_EQ(selected, "a c ");
  EXPECT_EQ(list->CurrentlySelected(), 2);
  EXPECT_FALSE(list->GetItem<TextItem>(0)->isSelected);
}

TEST_F(Scrollers, ASecondClickSelectsTheItemAgain) {
  const auto list = MakeScroller(3);
  Tap(middle);
  Tap(middle);
  EXPECT_EQ(selected, "a a ");
  EXPECT_EQ(list->CurrentlySelected(), 0);
}

TEST_F(Scrollers, ASecondClickClearsARememberedSelection) {
  const auto list = MakeScroller(2, R"("selectionIsRemembered": true)");
  list->SetSelected(1, SelectionCallback::Send);
  list->SetSelected(1, SelectionCallback::Send);
  EXPECT_EQ(selected, "b none ");
  EXPECT_EQ(list->CurrentlySelected(), -1);
}

TEST_F(Scrollers, AnItemCanRefuseToBeSelected) {
  const auto list = MakeScroller(3);
  list->SetSelected(2, SelectionCallback::Send);
  list->GetItem<TextItem>(1)->refuses = true;
  list->SetSelected(1, SelectionCallback::Send);
  EXPECT_EQ(selected, "c ");
  EXPECT_EQ(list->CurrentlySelected(), 2);
}

// ---- turning pages

namespace {

// A list with five pages.
struct Pages : Scrollers {
  static constexpr float longestTouch = 20;  // pixels; a longer movement is a swipe
  const Ref<SwipeScroller> list = MakeScroller(5);

  void Swipe(float distance, int frames = 4) {
    DragFromMiddle({distance, 0}, frames);
    Input::TouchUp(0);
    Play(1);
  }
  void ExpectPage(int page) {
    EXPECT_EQ(list->CurrentIndex(), page);
    EXPECT_NEAR(ContentX(), -pageWidth * float(page), .5f);
  }
  float ContentX() const { return list->Contents()->AnchoredPosition().x; }
};

}  // namespace

TEST_F(Pages, ASwipeTurnsOnePage) {
  Swipe(-longestTouch - 1);
  ExpectPage(1);
  Swipe(-2 * pageWidth, /*frames=*/20);
  ExpectPage(2);
  Swipe(longestTouch - 1);
  ExpectPage(2);
}

TEST_F(Pages, SwipesEndAtTheLastPage) {
  list->FocusOnItem(4);
  Play(1);
  Swipe(-300);
  ExpectPage(4);
}

TEST_F(Pages, TheVisiblePageHasTheFocus) {
  list->FocusOnItem(4);
  Play(1);
  EXPECT_TRUE(list->GetItem(4)->IsFocused());
  EXPECT_FALSE(list->GetItem(0)->IsFocused());
}

TEST_F(Pages, PullingBeyondTheLastPageKeepsItsFocus) {
  list->InstantFocusOnItem(4);
  int focusChanges = 0;
  list->onItemFocussedCallback = {list.Get(), [&](ScrollerData) { ++focusChanges; }};
  DragFromMiddle({-2 * pageWidth, 0}, /*frames=*/1);
  Frames(3);
  EXPECT_LT(ContentX(), -4.5f * pageWidth) << "the list isn't pulled far enough";
  EXPECT_EQ(focusChanges, 0);
  Input::TouchUp(0);
}

TEST_F(Pages, InstantFocusNeedsNoFrames) {
  list->InstantFocusOnItem(ScrollerData(std::string("b")));
  ExpectPage(1);
}

TEST_F(Pages, ThePageFollowsTheFinger) {
  list->InstantFocusOnItem(4);
  const float start = ContentX();
  Input::TouchDown(0, middle);
  for (const float x : {-40.f, -100.f, 100.f}) {  // twice to the left, then to the right, in one drag
    Input::TouchMove(0, middle + Vector2(x, 0));
    Frames(2);
  }
  EXPECT_GT(ContentX(), start) << "the page doesn't turn round with the finger";
  Input::TouchUp(0);
}

TEST_F(Pages, AListBlockedDuringADragMovesToItsPage) {
  DragFromMiddle({-100, 0}, /*frames=*/4);
  list->BlockAllScrolling(true);
  Input::TouchUp(0);
  Play(1);
  ExpectPage(0);
}

TEST_F(Scrollers, ArrowKeysTurnPages) {
  screens->SetEnabled(true);  // otherwise no keys are handled
  Play(3);
  const auto list = MakeScroller(3);
  for (auto& item : list->Items()) item->object->Get<Button>()->SetEnabled(false);  // otherwise the keys would move between them
  const auto pageAfter = [&](Key key) {
    PressKey(key, /*seconds=*/1);
    return list->CurrentIndex();
  };
  EXPECT_EQ(pageAfter(Key::Up), 0);  // the first key only shows which control has the focus
  EXPECT_EQ(pageAfter(Key::Right), 1);
  EXPECT_EQ(pageAfter(Key::Right), 2);
  EXPECT_EQ(pageAfter(Key::Right), 2) << "there is no further page";
  EXPECT_EQ(pageAfter(Key::Left), 1);
}

// ---- the mouse wheel and touchpads

namespace {

struct WheelOverPages : Pages {
  WheelOverPages() { Input::MouseMove(middle); }
  // Turns the wheel, or moves two fingers, by the same distance in each of these frames.
  static void Scroll(Vector2 notches, int frames = 1) {
    for (int i = 0; i < frames; ++i) {
      Input::Wheel(notches);
      Frames();
    }
    Play(1);
  }
};

}  // namespace

TEST_F(WheelOverPages, ANotchTurnsAPage) {
  Scroll({0, -1});
  ExpectPage(1);
  Scroll({0, 1});
  ExpectPage(0);
  Scroll({.25f, 0}, /*frames=*/3);
  ExpectPage(0);
}

TEST_F(WheelOverPages, TwoFingersTurnAPageEveryQuarterOfASecond) {
  Scroll({.25f, .1f}, /*frames=*/20);  // 0.4 s
  ExpectPage(2);
}

TEST_F(WheelOverPages, VerticalScrollingMovesTheScrollViewAroundTheList) {
  list->object->Parent()->Add<ScrollView>();
  Scroll({0, -1});
  ExpectPage(0);
  Scroll({1, 0});
  ExpectPage(1);
}
