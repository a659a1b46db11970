#include "tests/engine/interface/TouchScreen.h"
using namespace engine;
using namespace world;

struct PointerTest : testing::Test, TouchScreen {};

// ---- what counts as a click

struct ClickTest : PointerTest {
  Ref<Button> button = Add<Button>("Button", {100, 100}, {200, 100});
  static constexpr Vector2 onButton{150, 150};
  int ClicksOfTap() {
    return ClicksDuring(button, [] { Tap(onButton); });
  }
  int ClicksIfPressedThen(auto&& action) {
    return ClicksDuring(button, [&] {
      Input::TouchDown(0, onButton);
      Frames(2);
      action();
      Frames(2);
    });
  }
};

TEST_F(ClickTest, ATouchOnALabelClicksItsButton) {
  AddBox("Label", button->object, {0, 0}, {200, 100});
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, NeedsPressAndReleaseOverTheButton) {
  const auto releaseElsewhere = [] {
    Input::TouchMove(0, {500, 500});
    Frames(2);
    Input::TouchUp(0);
  };
  EXPECT_EQ(ClicksIfPressedThen([] { Input::TouchUp(0); }), 1);
  EXPECT_EQ(ClicksIfPressedThen(releaseElsewhere), 0);
  EXPECT_EQ(ClicksIfPressedThen([] { Input::TouchCancel(0); }), 0);
}

TEST_F(ClickTest, NeedsAnEnabledDispatcher) {
  const auto releaseWhileLocked = [&] {
    dispatcher->SetEnabled(false);
    Input::TouchUp(0);
  };
  EXPECT_EQ(ClicksIfPressedThen(releaseWhileLocked), 0);
  EXPECT_EQ(ClicksOfTap(), 0);
  dispatcher->SetEnabled(true);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, NeedsAnInteractableButtonAndGroup) {
  button->SetInteractable(false);
  EXPECT_EQ(ClicksOfTap(), 0);
  button->SetInteractable(true);
  auto group = canvas->Add<CanvasGroup>();
  group->SetInteractable(false);
  EXPECT_EQ(ClicksOfTap(), 0);
  group->SetInteractable(true);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, IsBlockedByTouchTargetsAboveEvenIfInvisible) {
  auto cover = AddBox("Cover", canvas, {0, 0}, {1000, 1000})->parts.graphic;
  cover->SetColor({0, 0, 0, 0});
  EXPECT_EQ(ClicksOfTap(), 0);
  cover->SetTouchTarget(false);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(PointerTest, WhatAMaskHidesCantBeClicked) {
  auto window = AddBox("Window", canvas, {500, 100}, {200, 100});
  window->object->Add<Mask>();
  auto row = AddBox("Row", window->object, {0, 0}, {200, 400})->object->Add<Button>();
  EXPECT_EQ(ClicksDuring(row, [] { Tap({600, 150}); }), 1);
  EXPECT_EQ(ClicksDuring(row, [] { Tap({600, 400}); }), 0);
}

TEST_F(PointerTest, TwoFingersPressTwoButtons) {
  auto left = Add<Button>("Left", {0, 0}, {100, 100});
  auto right = Add<Button>("Right", {200, 0}, {100, 100});
  int rightClicks = 0;
  const int leftClicks = ClicksDuring(left, [&] {
    rightClicks = ClicksDuring(right, [&] {
      Input::TouchDown(1, {50, 50});
      Input::TouchDown(2, {250, 50});
      Frames(2);
      EXPECT_EQ(dispatcher->PointerCount(), 2);
      Input::TouchUp(1);
      Input::TouchUp(2);
      Frames(2);
    });
  });
  EXPECT_EQ(leftClicks, 1);
  EXPECT_EQ(rightClicks, 1);
}

// ---- accidental double clicks

// Double-clicking a popup's close button must not press what is below it.
TEST_F(PointerTest, ADoubleClickPressesNothingThatItHasUncovered) {
  auto below = Add<Button>("Below", {100, 100}, {200, 100});
  auto above = Add<Button>("Above", {100, 100}, {200, 100});
  const auto closing = above->onClick.Add([&] { above->object->Destroy(); });  // listens until the end of the test
  const auto doubleClick = [] {
    Tap({150, 150});
    Tap({150, 150});
  };
  EXPECT_EQ(ClicksDuring(below, doubleClick), 0);
  EXPECT_FALSE(above);
  EXPECT_EQ(ClicksDuring(below, [] { Tap({150, 150}); }), 1) << "only one tap is ignored";
}

// Double-clicking a button that opens a popup must not press the popup's purchase button.
TEST_F(PointerTest, ADoubleClickPressesNothingThatItHasOpened) {
  auto open = Add<Button>("Open", {100, 100}, {200, 100});
  auto buy = Add<Button>("Buy", {100, 100}, {200, 100});
  buy->object->SetActive(false);
  const auto opening = open->onClick.Add([&] { buy->object->SetActive(true); });
  const auto slowDoubleClick = [] {
    Tap({150, 150});
    Play(.3);
    Tap({153, 148});
  };
  EXPECT_EQ(ClicksDuring(buy, slowDoubleClick), 0);
  EXPECT_EQ(ClicksDuring(buy, [] { Tap({150, 150}); }), 1);
}

// A toggle handles clicks, but no presses.
TEST_F(PointerTest, ADoubleClickOnAToggleIsRecognisedToo) {
  auto below = Add<Button>("Below", {100, 100}, {200, 100});
  auto above = Add<Toggle>("Above", {100, 100}, {200, 100});
  const auto closing = above->onChange.Add([&] { above->object->Destroy(); });  // listens until the end of the test
  const auto doubleClick = [] {
    Tap({150, 150});
    Tap({150, 150});
  };
  EXPECT_EQ(ClicksDuring(below, doubleClick), 0);
  EXPECT_FALSE(above);
}

// In a small window, two buttons are only a few pixels apart, which must not look like a double click.
TEST_F(PointerTest, TwoButtonsPressedInQuickSuccessionCountAtAnyResolution) {
  for (const int width : {1080, 360}) {
    Screen::SetDeviceSize(width, width * 16 / 9);
    Frames(2);
    const float pixelsPerUnit = canvas->Get<Canvas>()->ScaleFactor();
    auto first = Add<Button>("First", {100, 100}, {100, 100});
    auto second = Add<Button>("Second", {200, 100}, {100, 100});
    const auto closing = first->onClick.Add([&] { first->object->Destroy(); });
    const auto pressBoth = [&] {
      Tap(Vector2(150, 150) * pixelsPerUnit);
      Tap(Vector2(250, 150) * pixelsPerUnit);
    };
    EXPECT_EQ(ClicksDuring(second, pressBoth), 1) << width;
    EXPECT_FALSE(first);
    second->object->Destroy();
  }
}

// ---- imprecise touches

// Small buttons also react to touches within a fingertip's distance, except on a neighbour, or if something covers them.
TEST_F(PointerTest, SmallButtonsReactToNearbyTouches) {
  AddBox("Panel", canvas, {0, 0}, {600, 600});
  auto small = Add<Button>("Small", {100, 100}, {40, 40});
  auto neighbor = Add<Button>("Neighbour", {145, 100}, {200, 200});
  // The button's centre is at 120. It reacts up to half a fingertip, 53 units, from there.
  EXPECT_EQ(ClicksDuring(small, [] { Tap({75, 120}); }), 1);
  EXPECT_EQ(ClicksDuring(small, [] { Tap({60, 120}); }), 0);
  EXPECT_EQ(ClicksDuring(neighbor, [] { Tap({150, 120}); }), 1);
  AddBox("Cover", canvas, {0, 0}, {600, 600});
  EXPECT_EQ(ClicksDuring(small, [] { Tap({75, 120}); }), 0);
}

TEST_F(ClickTest, CountsAtTheEdgeOfAButtonThatShrinksWhilePressed) {
  const auto releaseAt = [&](Vector2 position) {
    return ClicksDuring(button, [&] {
      Input::TouchDown(0, {298, 198});  // 2 units from its upper right corner
      Frames(2);
      button->rect.SetLocalScale(Vector3(.9f));
      Input::TouchMove(0, position);
      Frames(2);
      Input::TouchUp(0);
      Frames(2);
      button->rect.SetLocalScale(Vector3(1));
    });
  };
  EXPECT_EQ(releaseAt({297, 198}), 1);
  EXPECT_EQ(releaseAt({340, 198}), 0);
}
