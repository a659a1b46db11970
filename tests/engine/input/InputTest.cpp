/*
 * Sends input events as the window would and checks the state that the game sees. Events are
 * collected between frames; world::Frames() turns them into touch phases and into pressed, held
 * and released states. The tests therefore send events, run frames and then ask, and the number of
 * frames decides which phase they find.
 */
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

TEST(Input, ATapThatBeganAndEndedBetweenTwoFramesIsSeen) {
  // Both ends of the tap arrive before a single frame, so they are spread out: Began and pressed
  // in the first frame, Ended and released in the second, nothing in the third.
  Input::TouchDown(3, {100, 50});
  Input::TouchUp(3);
  Input::KeyDown(Key::Left);
  Input::KeyUp(Key::Left);
  world::Frames();
  ASSERT_EQ(Input::Touches().size(), 1u);
  EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Began);
  EXPECT_TRUE(Input::IsMousePressed());
  EXPECT_TRUE(Input::IsMouseHeld());
  EXPECT_TRUE(Input::IsPressed(Key::Left));
  EXPECT_TRUE(Input::IsHeld(Key::Left));
  world::Frames();
  EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Ended);
  EXPECT_TRUE(Input::IsReleased(Key::Left));
  EXPECT_FALSE(Input::IsHeld(Key::Left));
  world::Frames();
  EXPECT_TRUE(Input::Touches().empty());
  EXPECT_FALSE(Input::IsReleased(Key::Left));
  // The position outlives the touch, which left the list in this frame.
  EXPECT_EQ(Input::MousePosition(), Vector2(100, 50));
}

TEST(Input, FingersMoveIndependently) {
  Input::MouseDown(0, {10, 10});  // the mouse is touch 0
  Input::TouchDown(7, {200, 10});
  world::Frames();
  Input::MouseMove({14, 10});
  Input::MouseMove({20, 13});
  world::Frames();
  const Touch* mouse = Input::FindTouch(0);
  ASSERT_TRUE(mouse);
  // The moves between two frames add up: from (10, 10) by way of (14, 10) to (20, 13) is (10, 3),
  // not just the last step of (6, 3).
  EXPECT_EQ(mouse->delta, Vector2(10, 3));
  EXPECT_EQ(mouse->phase, TouchPhase::Moved);
  EXPECT_EQ(Input::FindTouch(7)->phase, TouchPhase::Stationary);
}

TEST(Input, LosingTheFocusReleasesFingersAndKeys) {
  Input::TouchDown(7, {200, 10});
  Input::KeyDown(Key::Left);
  world::Frames();
  Input::SetFocusLost(true);
  world::Frames();
  // Canceled differs from Ended, so code that waits for the end of a tap can tell that the player
  // didn't finish it.
  EXPECT_EQ(Input::FindTouch(7)->phase, TouchPhase::Canceled);
  EXPECT_FALSE(Input::IsHeld(Key::Left));
}

TEST(Input, LosingTheFocusAlsoReleasesWhatWentDownSinceTheLastFrame) {
  Input::TouchDown(7, {200, 10});
  Input::KeyDown(Key::Left);
  Input::SetFocusLost(true);
  // Several frames pass because a press that was still waiting could otherwise turn up in a later
  // one and stay held.
  world::Frames(3);
  EXPECT_TRUE(Input::Touches().empty());
  EXPECT_FALSE(Input::IsHeld(Key::Left));
}

TEST(Input, AClickEndsWhereTheButtonWasReleased) {
  Input::MouseDown(0, {100, 50});
  world::Frames();
  Input::MouseUp(0);
  // This move must not shift the end of the click, or a button at (100, 50) would miss it.
  Input::MouseMove({300, 50});  // the mouse moves before the next frame
  world::Frames();
  EXPECT_TRUE(Input::IsMouseReleased());
  EXPECT_EQ(Input::FindTouch(0)->position, Vector2(100, 50));
  world::Frames();
  EXPECT_FALSE(Input::IsMouseHeld());
}

TEST(Input, UsesKeyboardIfThePlayerUsedAKeyLast) {
  auto afterKey = [](Key key) {
    Input::KeyDown(key);
    Input::KeyUp(key);
    // One frame for the press, one for the release and one to clear both, so that the next call
    // starts with nothing held.
    world::Frames(3);
    return Input::UsesKeyboard();
  };
  auto afterTouch = [](int id) {
    Input::TouchDown(id, {10, 10});
    Input::TouchUp(id);
    world::Frames(3);
    return Input::UsesKeyboard();
  };
  // The order of these checks matters, since each starts from the state that the previous one
  // left: touch 0 must keep the true set by Key::Left, and touch 1 must reset it.
  EXPECT_FALSE(Input::UsesKeyboard());
  EXPECT_FALSE(afterKey(Key::Escape)) << "phones have a back button, which counts as Escape";
  EXPECT_TRUE(afterKey(Key::Left));
  EXPECT_TRUE(afterTouch(0)) << "players with a keyboard use the mouse, too";
  EXPECT_FALSE(afterTouch(1));
}

// Any key skips a film, but not those that control the window: players who switched to full screen would miss the first film.
TEST(Input, WindowKeysDontCountAsAnyKey) {
  for (const auto& [key, counts] : {std::pair(Key::Return, true), {Key::Left, true}, {Key::F11, false}, {Key::Alt, false}}) {
    // The keys are not released in this loop. Left is still down when F11 follows, so IsAnyPressed
    // has to look at new presses only and not at held keys.
    Input::KeyDown(key);
    world::Frames();
    EXPECT_EQ(Input::IsAnyPressed(), counts) << int(key);
  }
}
