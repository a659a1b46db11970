#include "tests/engine/interface/TouchScreen.h"
using namespace engine;
using namespace world;

struct ScrollViewTest : testing::Test, TouchScreen {
  // Adds a list, 400 units wide, at the lower left of the screen.
  Ref<ScrollView> AddList(float height, float contentHeight) {
    const auto view = AddBox("List", canvas, {0, 0}, {400, height});
    const auto content = RectOf(SceneObject::Create("Content", view->object));
    // as wide as the view, and hanging from its top
    content->SetPlace(
        {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {.5f, 1}, .position = {0, 0}, .size = {0, contentHeight}});
    const auto list = view->object->Add<ScrollView>();
    list->SetContent(content);
    return list;
  }
  // Adds a control that fills the whole content.
  template <class Control> static Ref<Control> Fill(const ScrollView& list) {
    const auto content = list.Content();
    return AddBox("Control", content->object, {0, 0}, content->Size())->object->template Add<Control>();
  }
  // Returns how far the content has moved up, in units.
  static float Scrolled(const ScrollView& list) { return list.Content()->AnchoredPosition().y; }

  // ---- fingers, which move up and down in the middle of the list
  static void Press(int finger, float height) {
    Input::TouchDown(finger, {200, height});
    HandleInput();
  }
  static void Move(int finger, float height) {
    Input::TouchMove(finger, {200, height});
    HandleInput();
  }
  // Flicks upwards. The list then glides on.
  static void Flick() {
    Input::TouchDown(0, {200, 100});
    for (int i = 1; i <= 5; ++i) {
      Frames();
      Input::TouchMove(0, {200, 100 + i * 40});
    }
    Input::TouchUp(0);
  }
};

static constexpr float endOfList = 1000 - 400;  // how far a content of 1000 units can be scrolled in a view of 400

// ---- dragging

TEST_F(ScrollViewTest, ATinyMovementIsStillAClick) {
  const auto button = Fill<Button>(*AddList(400, 1000));
  const auto tapWithATremble = [] {
    Press(0, 100);
    Input::TouchMove(0, {205, 108});
    HandleInput();
    Input::TouchUp(0);
    HandleInput();
  };
  EXPECT_EQ(ClicksDuring(button, tapWithATremble), 1);
}

TEST_F(ScrollViewTest, ADragThatBeginsOnAButtonScrollsTheList) {
  const auto list = AddList(400, 1000);
  const int clicks = ClicksDuring(Fill<Button>(*list), [&] {
    Press(0, 100);
    for (int height = 120; height <= 300; height += 20) {
      Input::TouchMove(0, {200, height});
      Frames();
    }
    EXPECT_NEAR(Scrolled(*list), 300 - 100, 1);
    EXPECT_TRUE(list->IsDragging());
    Input::TouchUp(0);
    HandleInput();
  });
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(Scrolled(*list), 200) << "the list doesn't glide on";
  Play(3);
  EXPECT_LE(Scrolled(*list), endOfList + .1f);
}

TEST_F(ScrollViewTest, FollowsOnlyTheLatestFinger) {
  const auto list = AddList(400, 1000);
  Press(0, 100);
  Move(0, 200);
  Press(1, 100);
  Move(1, 150);
  EXPECT_NEAR(Scrolled(*list), 100 + 50, 1);
  Move(0, 300);
  EXPECT_NEAR(Scrolled(*list), 100 + 50, 1);
}

TEST_F(ScrollViewTest, CanBeScrolledToItsEnd) {
  const auto list = AddList(400, 1000);
  list->SetNormalizedPosition({0, 0});
  EXPECT_NEAR(Scrolled(*list), endOfList, .1f);
  EXPECT_NEAR(list->NormalizedPosition().y, 0, .01f);
}

TEST_F(ScrollViewTest, ContentResistsBeyondItsEndAndSpringsBack) {
  const auto list = AddList(400, 1000);
  list->SetNormalizedPosition({0, 0});
  constexpr float dragged = 280;
  Press(0, 100);
  Move(0, 100 + dragged);
  EXPECT_GT(Scrolled(*list), endOfList + 20);
  EXPECT_LT(Scrolled(*list), endOfList + dragged - 80);
  Input::TouchUp(0);
  Play(2);
  EXPECT_NEAR(Scrolled(*list), endOfList, .1f);
}

// The second thumb touches the screen before the first one leaves it.
TEST_F(ScrollViewTest, FollowsAlternatingThumbs) {
  struct Thumb {
    int id;
    int height;
  };
  Thumb first{.id = 1, .height = 100};
  Thumb second{.id = 2, .height = 400};
  const auto list = AddList(800, 9000);
  const auto press = [](const Thumb& thumb) {
    Input::TouchDown(thumb.id, {200, thumb.height});
    Frames();
  };
  float lastScrolled = 0;
  const auto moveUp = [&](std::initializer_list<Thumb*> thumbs, int frames) {
    for (int frame = 0; frame < frames; ++frame) {
      for (Thumb* thumb : thumbs) {
        thumb->height += 20;
        Input::TouchMove(thumb->id, {200, thumb->height});
      }
      Frames();
      const float moved = Scrolled(*list) - std::exchange(lastScrolled, Scrolled(*list));
      EXPECT_GE(moved, 20 - 1);
      EXPECT_LE(moved, 20 + 20 + 1) << "in the frame in which the second thumb takes over, both movements count";
    }
  };

  press(first);
  moveUp({&first}, 10);
  press(second);
  moveUp({&first, &second}, 5);
  Input::TouchUp(first.id);
  moveUp({&second}, 5);
}

// ---- gliding

// Moves a finger up by 200 units within a tenth of a second, and plays three seconds. On a slow machine, the whole flick may happen
// between two frames. start: when the flick begins after the first frame, as a fraction of a frame
static void PlayFlick(int frameRate, double start) {
  constexpr int moves = 12;
  constexpr double movesPerSecond = 120;
  const auto send = [](int move) {
    if (move == 0) Input::TouchDown(0, {200, 100});
    else if (move < moves) Input::TouchMove(0, {200, 100 + 200 * move / moves});
    else Input::TouchUp(0);
  };
  const auto frameOf = [&](int move) { return move / movesPerSecond * frameRate + start; };
  int nextMove = 0;
  for (int frame = 0; frame < 3 * frameRate; ++frame) {
    for (; nextMove <= moves && frameOf(nextMove) <= frame; ++nextMove) send(nextMove);
    Frames(1, 1. / frameRate);
  }
}

TEST_F(ScrollViewTest, AFlickCarriesTheListAsFarAtAnyFrameRate) {
  constexpr float byFinger = 200;
  constexpr float byGliding = 750;
  constexpr float tolerance = 200;
  for (const int frameRate : {60, 30, 15})
    for (const double start : {0., .3, .6}) {
      const auto list = AddList(400, 9000);
      const int clicks = ClicksDuring(Fill<Button>(*list), [&] { PlayFlick(frameRate, start); });
      EXPECT_EQ(clicks, 0) << frameRate;
      EXPECT_NEAR(Scrolled(*list), byFinger + byGliding, tolerance) << frameRate << " from " << start;
      list->object->Destroy();
    }
}

TEST_F(ScrollViewTest, ATapThatStopsAGlidePressesNothing) {
  const auto list = AddList(400, 9000);
  const auto button = Fill<Button>(*list);
  Flick();
  Play(.2);
  EXPECT_EQ(ClicksDuring(button, [] { Tap({200, 200}); }), 0);
  const float stopped = Scrolled(*list);
  Play(.5);
  EXPECT_EQ(Scrolled(*list), stopped);
  EXPECT_EQ(ClicksDuring(button, [] { Tap({200, 200}); }), 1);
}

TEST_F(ScrollViewTest, ATapOnAListThatHasNearlyStoppedIsAClick) {
  const auto button = Fill<Button>(*AddList(400, 9000));
  Flick();
  Play(2.5);
  EXPECT_EQ(ClicksDuring(button, [] { Tap({200, 200}); }), 1);
}

// ---- sliders in a list

TEST_F(ScrollViewTest, ATapThatStopsAGlideChangesNoSlider) {
  const auto list = AddList(400, 9000);
  const auto slider = Fill<Slider>(*list);
  Flick();
  Play(.2);
  Tap({200, 200});
  const float stopped = Scrolled(*list);
  Play(.5);
  EXPECT_EQ(Scrolled(*list), stopped);
  EXPECT_EQ(slider->Value(), 0);
}

struct SliderInListTest : ScrollViewTest {
  Ref<ScrollView> list = AddList(800, 2000);
  Ref<Slider> slider = AddBox("Slider", list->Content()->object, {0, 1300}, {400, 100})->object->Add<Slider>();
  static constexpr Vector2 middleOfSlider{200, 150};  // on the screen, which shows the upper 800 of the 2000 units

  // Moves a finger from the middle of the slider, and keeps it down.
  static void DragBy(Vector2 way) {
    constexpr int steps = 5;
    Input::TouchDown(0, middleOfSlider);
    for (int step = 1; step <= steps; ++step) {
      Frames();
      Input::TouchMove(0, middleOfSlider + way * (float(step) / steps));
    }
    Frames();
  }
};

TEST_F(SliderInListTest, AnUpwardDragScrollsAndNeverChangesTheValue) {
  int changes = 0;
  const auto subscription = slider->onChange.Add([&] { ++changes; });
  DragBy({3, 100});
  EXPECT_NEAR(Scrolled(*list), 100, 1);
  Input::TouchUp(0);
  HandleInput();
  EXPECT_EQ(changes, 0) << "players would hear and see each change";
}

TEST_F(SliderInListTest, ASidewaysDragSlides) {
  DragBy({100, 30});
  EXPECT_NEAR(Scrolled(*list), 0, 1);
  Input::TouchUp(0);
  HandleInput();
  EXPECT_NEAR(slider->Value(), (200 + 100) / 400.f, .01f);
}

TEST_F(SliderInListTest, ATapSetsTheValue) {
  Tap(middleOfSlider);
  EXPECT_NEAR(slider->Value(), .5f, .01f);
}

// ---- the mouse wheel

// A view of 900 x 900 units below the mouse, with a much larger content.
struct WheelTest : ScrollViewTest {
  WheelTest() {
    const auto content = RectOf(SceneObject::Create("Content", view->object));
    content->SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}, .position = {0, 0}, .size = {9000, 9000}});
    view->SetContent(content);
    Input::MouseMove({400, 400});
  }
  Ref<ScrollView> view = AddBox("View", canvas, {0, 0}, {900, 900})->object->Add<ScrollView>();

  // Turns the wheel, and returns where the content has moved from the start of the list.
  Vector2 PositionAfter(Vector2 notches) {
    view->Content()->SetAnchoredPosition({0, 0});
    Input::Wheel(notches);
    HandleInput();
    return view->Content()->AnchoredPosition();
  }
};

TEST_F(WheelTest, ScrollsAHighList) {
  constexpr float unitsPerNotch = 120;
  EXPECT_EQ(PositionAfter({0, -2}), Vector2(0, 2 * unitsPerNotch));
  EXPECT_EQ(PositionAfter({2, 0}), Vector2(0, 0));
}

TEST_F(WheelTest, ScrollsAWideListByTheAxisThatHasMovedMore) {
  view->SetAxes(/*alongX=*/true, /*alongY=*/false);
  constexpr float unitsPerNotch = 900 / 6;  // a sixth of the view's width
  EXPECT_EQ(PositionAfter({0, -2}), Vector2(-2 * unitsPerNotch, 0));
  EXPECT_EQ(PositionAfter({2, .5f}), Vector2(-2 * unitsPerNotch, 0));
}
