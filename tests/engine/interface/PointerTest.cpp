/*
 * Sends simulated touches to controls on a canvas and counts the clicks that arrive. A test places
 * controls, and a later one lies above an earlier one at the same place. It then queues touches
 * through Input, lets HandleInput pass them on, and compares the number that ClicksDuring returns
 * for one button. The fixtures share the canvas and the dispatcher of TouchScreen and differ in
 * the controls they place: one button, several on the same spot, or a tiny one.
 */
#include "tests/engine/interface/TouchScreen.h"
using namespace engine;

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
      // The press is handled in a pass of its own, so what the action does meets a button that is
      // already pressed. The second HandleInput delivers what the action has only queued, such as
      // a TouchUp.
      Input::TouchDown(0, onButton);
      HandleInput();
      action();
      HandleInput();
    });
  }
};

TEST_F(ClickTest, ATouchOnALabelClicksItsButton) {
  // The label is a child of the button and covers it completely, so the tap at (150, 150) hits the
  // label first and the click has to find its way up to the parent.
  AddBox("Label", button->object, {0, 0}, {200, 100});
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, NeedsPressAndReleaseOverTheButton) {
  // The move gets its own HandleInput, so the finger has left the button before the release is
  // handled. The button spans x 100 to 300 and y 100 to 200, so (500, 500) is well outside.
  const auto releaseElsewhere = [] {
    Input::TouchMove(0, {500, 500});
    HandleInput();
    Input::TouchUp(0);
  };
  EXPECT_EQ(ClicksIfPressedThen([] { Input::TouchUp(0); }), 1);
  EXPECT_EQ(ClicksIfPressedThen(releaseElsewhere), 0);
  EXPECT_EQ(ClicksIfPressedThen([] { Input::TouchCancel(0); }), 0);
}

TEST_F(ClickTest, NeedsAnEnabledDispatcher) {
  // The press still reaches an enabled dispatcher; just the release falls into the locked time.
  const auto releaseWhileLocked = [&] {
    dispatcher->SetEnabled(false);
    Input::TouchUp(0);
  };
  EXPECT_EQ(ClicksIfPressedThen(releaseWhileLocked), 0);
  // The dispatcher is still disabled from the line before, so a whole tap counts nothing either.
  // The tap after enabling it shows that the interrupted press leaves nothing behind that would
  // swallow the next click.
  EXPECT_EQ(ClicksOfTap(), 0);
  dispatcher->SetEnabled(true);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, NeedsAnInteractableButton) {
  button->SetInteractable(false);
  EXPECT_EQ(ClicksOfTap(), 0);
  button->SetInteractable(true);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, NeedsAnInteractableGroupAroundTheButton) {
  // The group sits on the canvas and the button's own flag stays on, so the answer has to come
  // from an ancestor.
  const auto group = canvas->Add<CanvasGroup>();
  group->SetInteractable(false);
  EXPECT_EQ(ClicksOfTap(), 0);
  group->SetInteractable(true);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(ClickTest, IsBlockedByTouchTargetsAboveEvenIfInvisible) {
  Graphic* cover = AddBox("Cover", canvas, {0, 0}, {1000, 1000})->parts.graphic;
  // An alpha of 0 makes the cover invisible, but it goes on taking touches until it stops being a
  // touch target.
  cover->SetColor({0, 0, 0, 0});
  EXPECT_EQ(ClicksOfTap(), 0);
  cover->SetTouchTarget(false);
  EXPECT_EQ(ClicksOfTap(), 1);
}

TEST_F(PointerTest, WhatAMaskHidesCantBeClicked) {
  const auto window = AddBox("Window", canvas, {500, 100}, {200, 100});
  window->object->Add<Mask>();
  // The button is four times as high as its window: it reaches from y = 100 to 500, the window
  // only to 200. The tap at y = 400 is therefore on the button, but in the part that the mask cuts
  // off.
  const auto button = AddBox("Button", window->object, {0, 0}, {200, 400})->object->Add<Button>();
  EXPECT_EQ(ClicksDuring(button, [] { Tap({600, 150}); }), 1);
  EXPECT_EQ(ClicksDuring(button, [] { Tap({600, 400}); }), 0) << "above the window";
}

TEST_F(PointerTest, TwoFingersPressTwoButtons) {
  const auto left = Add<Button>("Left", {0, 0}, {100, 100});
  const auto right = Add<Button>("Right", {200, 0}, {100, 100});
  int leftClicks = 0;
  int rightClicks = 0;
  const auto leftSubscription = left->onClick.Add([&] { ++leftClicks; });
  const auto rightSubscription = right->onClick.Add([&] { ++rightClicks; });

  Input::TouchDown(1, {50, 50});
  Input::TouchDown(2, {250, 50});
  HandleInput();
  // Both presses are handled in one pass and must be kept apart by their finger ids. The two
  // releases also share a pass.
  EXPECT_EQ(dispatcher->PointerCount(), 2);
  Input::TouchUp(1);
  Input::TouchUp(2);
  HandleInput();
  EXPECT_EQ(leftClicks, 1);
  EXPECT_EQ(rightClicks, 1);
}

// ---- accidental double clicks: the second click mustn't press what the first one has uncovered or opened

struct DoubleClickTest : PointerTest {
  // All controls are at the same place.
  template <class Control> Ref<Control> AddControl(const char* name) { return Add<Control>(name, {100, 100}, {200, 100}); }
  static constexpr Vector2 onControls{150, 150};

  static void TapTwice() {
    Tap(onControls);
    Tap(onControls);
  }
};

// As when a player double-clicks the close button of a popup.
TEST_F(DoubleClickTest, DoesntPressWhatItHasUncovered) {
  // The order of creation matters: `above` comes second, so it covers `below` and takes the first
  // tap.
  const auto below = AddControl<Button>("Below");
  const auto above = AddControl<Button>("Above");
  // The button is destroyed from within its own click callback, so the second tap of TapTwice
  // lands on `below`.
  const auto subscription = above->onClick.Add([&] { above->object->Destroy(); });
  EXPECT_EQ(ClicksDuring(below, TapTwice), 0);
  EXPECT_FALSE(above);
  EXPECT_EQ(ClicksDuring(below, [] { Tap(onControls); }), 1) << "only one tap is ignored";
}

// A toggle handles clicks, but no presses.
TEST_F(DoubleClickTest, DoesntPressWhatAToggleHasUncovered) {
  const auto below = AddControl<Button>("Below");
  const auto above = AddControl<Toggle>("Above");
  const auto subscription = above->onChange.Add([&] { above->object->Destroy(); });
  EXPECT_EQ(ClicksDuring(below, TapTwice), 0);
  EXPECT_FALSE(above);
}

// As when a player double-clicks a button that opens a popup, where the purchase button appears at the same place.
TEST_F(DoubleClickTest, DoesntPressWhatItHasOpened) {
  const auto open = AddControl<Button>("Open");
  const auto buy = AddControl<Button>("Buy");
  // `buy` lies above `open`, so it has to be hidden at first or it would take the first tap
  // itself.
  buy->object->SetActive(false);
  const auto subscription = open->onClick.Add([&] { buy->object->SetActive(true); });
  const auto tapTwiceSlowly = [] {
    Tap(onControls);
    // The second tap comes .3 seconds later and a few pixels away, and must still be recognised as
    // part of a double click.
    world::Play(.3);
    Tap(onControls + Vector2(3, -2));
  };
  EXPECT_EQ(ClicksDuring(buy, tapTwiceSlowly), 0);
  EXPECT_EQ(ClicksDuring(buy, [] { Tap(onControls); }), 1);
}

// In a small window, two buttons are only a few pixels apart, which must not look like a double click.
TEST_F(PointerTest, TwoButtonsPressedInQuickSuccessionCountAtAnyResolution) {
  for (const int width : {1080, 360}) {
    Screen::SetDeviceSize(width, width * 16 / 9);
    // These frames let the canvas take over the new size before its scale is read.
    world::Frames(2);
    const float pixelsPerUnit = canvas->Get<Canvas>()->ScaleFactor();
    const auto first = Add<Button>("First", {100, 100}, {100, 100});
    const auto second = Add<Button>("Second", {200, 100}, {100, 100});
    const auto subscription = first->onClick.Add([&] { first->object->Destroy(); });
    const auto pressBoth = [&] {
      // Positions of controls are in units, those of touches in pixels. At a scale of 1/3, for
      // example, the two taps are 33 pixels apart instead of 100.
      Tap(Vector2(150, 150) * pixelsPerUnit);
      Tap(Vector2(250, 150) * pixelsPerUnit);
    };
    EXPECT_EQ(ClicksDuring(second, pressBoth), 1) << width;
    EXPECT_FALSE(first);
    // `first` is destroyed by its own click, but `second` has to be removed here, or it would
    // remain for the next width.
    second->object->Destroy();
  }
}

// ---- imprecise touches

// A small button on a panel. It reacts as if it were as large as a fingertip, which is up to 53 units from its centre.
struct SmallButtonTest : PointerTest {
  // Must be declared before the button: members are initialised in this order, and the panel has
  // to lie below the button. A near miss then hits the panel, not empty space.
  Ref<RectTransform> panel = AddBox("Panel", canvas, {0, 0}, {600, 600});
  Ref<Button> button = Add<Button>("Small", {100, 100}, {40, 40});
  static constexpr Vector2 center{120, 120};

  int ClicksOfTapAt(float distance) {
    return ClicksDuring(button, [&] { Tap(center - Vector2(distance, 0)); });
  }
};

TEST_F(SmallButtonTest, ReactsToNearbyTouches) {
  // The button spans x 100 to 140. A distance of 45 means x = 75, outside the button but within
  // the reach of 53 units; a distance of 60 is beyond it.
  EXPECT_EQ(ClicksOfTapAt(45), 1);
  EXPECT_EQ(ClicksOfTapAt(60), 0);
}

TEST_F(SmallButtonTest, DoesntReactToTouchesOnItsNeighbor) {
  const auto neighbor = Add<Button>("Neighbour", {145, 100}, {200, 200});
  // The tap at x = 150 is 30 units from the small button's centre and so within its reach, but the
  // neighbour begins at 145. A direct hit wins over a near one.
  EXPECT_EQ(ClicksDuring(neighbor, [] { Tap(center + Vector2(30, 0)); }), 1);
}

TEST_F(SmallButtonTest, DoesntReactIfSomethingCoversIt) {
  AddBox("Cover", canvas, {0, 0}, {600, 600});
  EXPECT_EQ(ClicksOfTapAt(45), 0);
}

TEST_F(ClickTest, CountsAtTheEdgeOfAButtonThatShrinksWhilePressed) {
  const auto clicksIfReleasedAt = [&](Vector2 position) {
    return ClicksDuring(button, [&] {
      Input::TouchDown(0, {298, 198});  // 2 units from the button's upper right corner
      HandleInput();
      // If the button shrinks around its centre, its corner moves from (300, 200) to (290, 195),
      // and the finger is suddenly outside without having moved.
      button->rect.SetLocalScale(Vector3(.9f));
      Input::TouchMove(0, position);
      HandleInput();
      Input::TouchUp(0);
      HandleInput();
      // Both calls use the same button, so it needs its full size again before the next press.
      button->rect.SetLocalScale(Vector3(1));
    });
  };
  // (297, 198) is within the button's original area, while x = 340 is 40 units beyond its right
  // side.
  EXPECT_EQ(clicksIfReleasedAt({297, 198}), 1);
  EXPECT_EQ(clicksIfReleasedAt({340, 198}), 0);
}
