#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/BaseSwipeScroller.h"
using namespace engine;
using namespace world;

namespace {

struct Item : BaseScrollerItem {
  static inline std::string log;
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
REGISTER(Item);
struct SwipeScroller : BaseSwipeScroller {};
REGISTER(SwipeScroller);

struct Scrollers : Interface {
  Scrollers() : Interface(false) { screens->SetEnabled(false); }
  // A window of 400 × 200 in the middle of the screen; its items are as large.
  template <class T> Ref<T> MakeScroller(const std::string& name, const std::string& fields, const std::string& before = "") {
    Templates::SetText("test/scroller",
        "{ \"rect\": [\"center\", 0, 0, 400, 200], \"Image\": {}, " + before + "\"" + name + "\": { " + fields +
            " }, \"children\": { \"Contents\": { \"rect\": [\"left\", 0, 0, 400, 200], \"children\": { "
            "\"ItemTemplate\": { \"rect\": [\"left\", 0, 0, 390, 200], \"Button\": {}, \"Item\": { \"button\": \".\" }, \"Image\": "
            "{} } } } } }");
    Item::log = "";
    Ref<T> made = Templates::Make("test/scroller", screens->Canvas()->object)->Get<T>();
    made->onItemSelectedCallback = {made.Get(), [this](ScrollerData data) { selected += data ? data.As<std::string>() : "none"; }};
    return made;
  }
  void Swipe(Vector2 by, int frames = 4) {
    const Vector2 from(540, 960);
    Input::TouchDown(0, from);
    Frames(2);
    for (int i = 1; i <= frames; ++i) {
      Input::TouchMove(0, from + by * (float(i) / float(frames)));
      Frames();
    }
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

TEST_F(Scrollers, ViewsFollowTheData) {
  auto list = MakeScroller<SwipeScroller>("SwipeScroller", "\"horizontal\": true");
  list->SetData(Letters(3));
  EXPECT_EQ(Item::log, "+a+b+c");
  UIScreenManager::LanguageChanged();
  EXPECT_EQ(Item::log, "+a+b+c+a+b+c") << "visible items are refreshed";
  list->SetData(std::vector<std::string>{"b", "c"});
  EXPECT_EQ(list->Items().size(), 3);
  EXPECT_FALSE(list->Items()[2]->object->IsSwitchedOn());
  EXPECT_EQ(list->GetItem<Item>(ScrollerData(std::string("c")))->shown, "c");
  list->SetData(std::vector<ScrollerData>{});
  for (auto& item : list->Items()) EXPECT_FALSE(item->object->IsSwitchedOn() || item->Data());
}

TEST_F(Scrollers, OneItemIsSelectedAtATime) {
  auto list = MakeScroller<SwipeScroller>("SwipeScroller", "\"horizontal\": true");
  list->SetData(Letters(3));
  Tap({540, 960});  // its button; a second click selects it again
  Tap({540, 960});
  list->SetSelected(2, true);
  EXPECT_EQ(selected, "aac");
  EXPECT_EQ(list->CurrentlySelected(), 2);
  EXPECT_FALSE(list->GetItem<Item>(0)->isSelected);
  list->GetItem<Item>(1)->refuses = true;
  list->SetSelected(1, true);
  EXPECT_EQ(selected, "aac");
  EXPECT_EQ(list->CurrentlySelected(), 2);
  auto keeps = MakeScroller<SwipeScroller>("SwipeScroller", "\"horizontal\": true, \"selectionIsRemembered\": true");
  keeps->SetData(Letters(2));
  keeps->SetSelected(1, true);
  keeps->SetSelected(1, true);
  EXPECT_EQ(selected, "aacbnone");
  EXPECT_EQ(keeps->CurrentlySelected(), -1);
}

TEST_F(Scrollers, ASwipeTurnsOnePage) {
  auto list = MakeScroller<SwipeScroller>("SwipeScroller", "\"horizontal\": true");
  list->SetData(Letters(5));
  auto at = [&] { return std::pair(list->CurrentIndex(), std::lround(list->Contents()->AnchoredPosition().x)); };
  Swipe({-25, 0});
  EXPECT_EQ(at(), std::pair(1, -400l));
  Swipe({-900, 0}, 20);
  EXPECT_EQ(at(), std::pair(2, -800l));
  Swipe({15, 0});
  EXPECT_EQ(at(), std::pair(2, -800l));
  list->FocusOnItem(4);
  Play(1);
  Swipe({-300, 0});
  EXPECT_EQ(at(), std::pair(4, -1600l));
  EXPECT_TRUE(list->GetFocusedItem()->IsFocused());
  EXPECT_FALSE(list->GetItem(3)->IsFocused());
  Input::TouchDown(0, {540, 960});
  for (const float x : {500.f, 440.f, 640.f}) {
    Input::TouchMove(0, {x, 960});
    Frames(2);
  }
  EXPECT_GT(at().second, -1600l) << "the page follows the finger";
  Input::TouchUp(0);
  Play(1);
  list->InstantFocusOnItem(ScrollerData(std::string("b")));
  EXPECT_EQ(at(), std::pair(1, -400l));
}

TEST_F(Scrollers, ArrowKeysTurnPages) {
  screens->SetEnabled(true);  // the screen manager decides when keys are handled
  Play(3);
  auto list = MakeScroller<SwipeScroller>("SwipeScroller", "\"horizontal\": true");
  list->SetData(Letters(3));
  for (auto& item : list->Items()) item->object->Get<Button>()->SetEnabled(false);
  std::string pages;
  for (const Key key : {Key::Up, Key::Right, Key::Right, Key::Right, Key::Left}) {  // the first one shows the frame
    Input::KeyDown(key);
    Input::KeyUp(key);
    Play(1);
    pages += std::to_string(list->CurrentIndex());
  }
  EXPECT_EQ(pages, "01221");
}

TEST_F(Scrollers, TheWheelAndTwoFingersTurnPages) {
  auto list = MakeScroller<SwipeScroller>("SwipeScroller", "\"horizontal\": true");
  list->SetData(Letters(9));
  Input::MouseMove({540, 960});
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
  EXPECT_EQ(after({.25f, 0}, 3), 0) << "fingers that rest on it";
  EXPECT_EQ(after({.25f, .1f}, 20), 2) << "0.4 s: one page at once, the next after a rest";
  list->rect.object->Parent()->Add<ScrollView>();
  EXPECT_EQ(after({0, -1}, 1), 2) << "the scroll view around the list moves down";
  EXPECT_EQ(after({1, 0}, 1), 3);
}
