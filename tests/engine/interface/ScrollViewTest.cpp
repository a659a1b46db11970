#include "tests/engine/interface/TouchScreen.h"
using namespace engine;
using namespace world;

struct ScrollViewTest : testing::Test, TouchScreen {};

static constexpr float endOfList = 1000 - 400;  // position of a content of 1000 units in a view of 400, when scrolled to its end

static Ref<Button> AddButtonThatFills(Ref<RectTransform> content) {
  return TouchScreen::AddBox("Button", content->object, {0, 0}, content->Size())->object->Add<Button>();
}

// ---- dragging

TEST_F(ScrollViewTest, ATinyMovementIsStillAClick) {
  auto button = AddButtonThatFills(AddList(400, 1000));
  const auto tapWithATremble = [] {
    Input::TouchDown(0, {200, 100});
    Frames(2);
    Input::TouchMove(0, {205, 108});
    Frames(2);
    Input::TouchUp(0);
    Frames(2);
  };
  EXPECT_EQ(ClicksDuring(button, tapWithATremble), 1);
}

TEST_F(ScrollViewTest, ADragThatBeginsOnAButtonScrollsTheList) {
  auto content = AddList(400, 1000);
  auto scroll = content->object->Parent()->Get<ScrollView>();
  const int clicks = ClicksDuring(AddButtonThatFills(content), [&] {
    Input::TouchDown(0, {200, 100});
    Frames(2);
    for (int i = 1; i <= 10; ++i) {
      Input::TouchMove(0, {200, 100 + i * 20});
      Frames();
    }
    EXPECT_NEAR(content->AnchoredPosition().y, 200, 1);
    EXPECT_TRUE(scroll->IsDragging());
    Input::TouchUp(0);
    Frames(2);
  });
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(content->AnchoredPosition().y, 200) << "glides on";
  Play(3);
  EXPECT_LE(content->AnchoredPosition().y, endOfList + .1f);
}

TEST_F(ScrollViewTest, FollowsOnlyTheLatestFinger) {
  auto content = AddList(400, 1000);
  const auto move = [](int finger, int height) {
    Input::TouchMove(finger, {200, height});
    Frames(2);
  };
  Input::TouchDown(0, {200, 100});
  Frames(2);
  move(0, 200);
  Input::TouchDown(1, {200, 100});
  Frames(2);
  move(1, 150);
  EXPECT_NEAR(content->AnchoredPosition().y, 100 + 50, 1);
  move(0, 300);
  EXPECT_NEAR(content->AnchoredPosition().y, 100 + 50, 1);
}

TEST_F(ScrollViewTest, ContentResistsBeyondItsEndAndSpringsBack) {
  auto content = AddList(400, 1000);
  auto scroll = content->object->Parent()->Get<ScrollView>();
  scroll->SetNormalizedPosition({0, 0});
  EXPECT_NEAR(content->AnchoredPosition().y, endOfList, .1f);
  EXPECT_NEAR(scroll->NormalizedPosition().y, 0, .01f);

  constexpr float dragged = 280;
  Input::TouchDown(0, {200, 100});
  Frames(2);
  Input::TouchMove(0, {200, 100 + dragged});
  Frames(2);
  EXPECT_GT(content->AnchoredPosition().y, endOfList + 20);
  EXPECT_LT(content->AnchoredPosition().y, endOfList + dragged - 80);
  Input::TouchUp(0);
  Play(2);
  EXPECT_NEAR(content->AnchoredPosition().y, endOfList, .1f);
}

// The second thumb touches the screen before the first one leaves it.
TEST_F(ScrollViewTest, FollowsAlternatingThumbs) {
  auto content = AddList(800, 9000);
  float lastPosition = 0;
  // Thumb 1 begins at a height of 100. Thumb 2 follows at 400, when thumb 1 has moved by 200. way: how far thumb 1 has moved
  const auto heightOf = [](int thumb, int way) { return thumb == 1 ? 100 + way : 400 + (way - 200); };
  const auto drag = [&](std::initializer_list<int> thumbs, int from, int to) {
    for (int way = from; way <= to; way += 20) {
      for (const int thumb : thumbs) Input::TouchMove(thumb, {200, heightOf(thumb, way)});
      Frames();
      const float position = content->AnchoredPosition().y;
      const float moved = position - lastPosition;
      EXPECT_GE(moved, 19) << way << ": each thumb moves by 20";
      EXPECT_LE(moved, 41) << way << ": in the frame in which the second thumb takes over, both movements count";
      lastPosition = position;
    }
  };

  Input::TouchDown(1, {200, 100});
  Frames();
  drag({1}, 20, 200);
  Input::TouchDown(2, {200, 400});
  Frames();
  drag({1, 2}, 220, 300);
  Input::TouchUp(1);
  drag({2}, 320, 400);
}

// ---- gliding

// Moves a finger up by 200 units within a tenth of a second, and plays three seconds. On a slow machine, the whole flick may happen
// between two frames. start: when it begins within a frame, as a fraction of the frame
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

TEST(ScrollView, AFlickCarriesTheListAsFarAtAnyFrameRate) {
  constexpr float byFinger = 200, byGliding = 750, tolerance = 200;
  for (const int frameRate : {60, 30, 15})
    for (const double start : {0., .3, .6}) {
      TouchScreen screen;
      auto content = screen.AddList(400, 9000);
      const int clicks = ClicksDuring(AddButtonThatFills(content), [&] { PlayFlick(frameRate, start); });
      EXPECT_EQ(clicks, 0) << frameRate;
      EXPECT_NEAR(content->AnchoredPosition().y, byFinger + byGliding, tolerance) << frameRate << " from " << start;
      Reset();
    }
}

TEST_F(ScrollViewTest, StoppingAGlidePressesNothing) {
  auto content = AddList(400, 9000);
  auto button = AddButtonThatFills(content);
  const struct {
    double delay;  // s from the flick to the tap
    int clicks;
  } cases[] = {{.2, 0}, {2.5, 1}};  // the tap doesn't stop a list that has nearly come to rest, so it is a click
  for (const auto& [delay, clicks] : cases) {
    Flick();
    Play(delay);
    EXPECT_EQ(ClicksDuring(button, [] { Tap({200, 200}); }), clicks) << "after " << delay;
    const float stopped = content->AnchoredPosition().y;
    Play(.5);
    EXPECT_EQ(content->AnchoredPosition().y, stopped);
    EXPECT_EQ(ClicksDuring(button, [] { Tap({200, 200}); }), 1);
  }
}

// ---- sliders in a list

TEST_F(ScrollViewTest, StoppingAGlideChangesNoSlider) {
  auto content = AddList(400, 9000);
  auto slider = AddBox("Slider", content->object, {0, 0}, {400, 9000})->object->Add<Slider>();
  Flick();
  Play(.2);
  Tap({200, 200});
  const float stopped = content->AnchoredPosition().y;
  Play(.5);
  EXPECT_EQ(content->AnchoredPosition().y, stopped);
  EXPECT_EQ(slider->Value(), 0);
}

TEST_F(ScrollViewTest, ADragOnASliderScrollsOrSlidesByItsDirection) {
  auto content = AddList(800, 2000);
  auto slider = AddBox("Slider", content->object, {0, 1300}, {400, 100})->object->Add<Slider>();
  constexpr float initialValue = .2f;
  slider->SetValue(initialValue);
  const Vector2 start(200, 150);  // the middle of the slider: the list shows the top 800 of its 2000 units

  const struct {
    const char* gesture;
    Vector2 way;
    float value;
    float scrolled;
  } cases[] = {
      {"upwards", /*way=*/{3, 100}, initialValue, /*scrolled=*/100},
      {"sideways", /*way=*/{100, 30}, .75f, /*scrolled=*/0},
      {"a tap", /*way=*/{0, 0}, .5f, /*scrolled=*/0},
  };

  for (const auto& [gesture, way, value, scrolled] : cases) {
    Input::TouchDown(0, start);
    for (int step = 1; step <= 5; ++step) {
      Frames();
      if (scrolled > 0) {
        EXPECT_EQ(slider->Value(), initialValue) << "players would hear and see each change";
      }
      Input::TouchMove(0, start + way * (float(step) / 5));
    }
    Frames();
    EXPECT_NEAR(content->AnchoredPosition().y, scrolled, 1) << gesture;
    Input::TouchUp(0);
    Play(5);
    EXPECT_NEAR(slider->Value(), value, .01f) << gesture;
    content->SetAnchoredPosition({0, 0});
  }
}

// ---- the mouse wheel

// A notch scrolls by 120 units, or sideways by a sixth of the view's width. A wide list follows the axis that has moved more.
TEST_F(ScrollViewTest, WheelsAndTwoFingersScroll) {
  auto view = AddBox("View", canvas, {0, 0}, {900, 900});
  auto content = AddBox("Content", view->object, {0, 0}, {9000, 9000});
  auto scroll = view->object->Add<ScrollView>();
  scroll->SetContent(content);
  Input::MouseMove({400, 400});

  const struct {
    bool isWide;
    Vector2 notches;
    Vector2 scrolled;
  } cases[] = {
      {.isWide = false, .notches = {0, -2}, .scrolled = {0, 240}},
      {.isWide = false, .notches = {2, 0}, .scrolled = {0, 0}},
      {.isWide = true, .notches = {0, -2}, .scrolled = {-300, 0}},
      {.isWide = true, .notches = {2, .5f}, .scrolled = {-300, 0}},
  };

  for (auto& [isWide, notches, scrolled] : cases) {
    scroll->SetAxes(/*alongX=*/isWide, /*alongY=*/!isWide);
    content->SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}, .position = {0, 0}, .size = {9000, 9000}});
    Input::Wheel(notches);
    Frames(2);
    EXPECT_EQ(content->AnchoredPosition(), scrolled);
  }
}
