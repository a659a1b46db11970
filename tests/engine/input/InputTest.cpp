#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

TEST(Input, ATapThatBeganAndEndedBetweenTwoFramesIsSeen) {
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
  EXPECT_EQ(Input::MousePosition(), Vector2(100, 50));
}

TEST(Input, FingersMoveIndependently) {
  Input::MouseDown(0, {10, 10});  // the mouse is touch 0
  Input::TouchDown(7, {200, 10});
  Input::KeyDown(Key::Left);
  world::Frames();
  Input::MouseMove({14, 10});
  Input::MouseMove({20, 13});
  world::Frames();
  const Touch* mouse = Input::FindTouch(0);
  ASSERT_TRUE(mouse);
  EXPECT_EQ(mouse->delta, Vector2(10, 3));
  EXPECT_EQ(mouse->phase, TouchPhase::Moved);
  EXPECT_EQ(Input::FindTouch(7)->phase, TouchPhase::Stationary);
  Input::SetFocusLost(true);  // the window loses the focus
  world::Frames();
  EXPECT_EQ(Input::FindTouch(7)->phase, TouchPhase::Canceled);
  EXPECT_FALSE(Input::IsHeld(Key::Left));
}

TEST(Input, AMouseThatMovesAfterAClickIsReleased) {
  Input::MouseDown(0, {100, 50});
  world::Frames();
  Input::MouseUp(0);
  Input::MouseMove({300, 50});  // before the next frame
  world::Frames();
  EXPECT_TRUE(Input::IsMouseReleased());
  EXPECT_EQ(Input::FindTouch(0)->position, Vector2(100, 50));
  world::Frames();
  EXPECT_FALSE(Input::IsMouseHeld());
}

TEST(Input, KeysAreShownToPlayersWhoUsedThemLast) {
  auto afterKey = [](Key key) {
    Input::KeyDown(key);
    Input::KeyUp(key);
    world::Frames(3);
    return Input::UsesKeyboard();
  };
  auto afterTouch = [](int id) {
    Input::TouchDown(id, {10, 10});
    Input::TouchUp(id);
    world::Frames(3);
    return Input::UsesKeyboard();
  };
  EXPECT_FALSE(Input::UsesKeyboard());
  EXPECT_FALSE(afterKey(Key::Escape)) << "phones have that one";
  EXPECT_TRUE(afterKey(Key::Left));
  EXPECT_TRUE(afterTouch(0)) << "the mouse goes with keys";
  EXPECT_FALSE(afterTouch(1));
}

// Any key skips a film, but not those that control the window: players who switched to full screen would miss the first film.
TEST(Input, WindowKeysDontCountAsAnyKey) {
  for (const auto& [key, counts] : {std::pair(Key::Return, true), {Key::Left, true}, {Key::F11, false}, {Key::Alt, false}}) {
    Input::KeyDown(key);
    world::Frames();
    EXPECT_EQ(Input::IsAnyPressed(), counts) << int(key);
  }
}

TEST(Screen, RotatesToAllowedOrientations) {
  Screen::SetDeviceSize(1280, 720);
  Screen::SetResolution(640, 360);
  world::Frames();
  EXPECT_EQ(Screen::Width(), 640);
  Screen::RotateDevice(ScreenOrientation::Portrait);
  world::Frames();
  EXPECT_EQ(Screen::Width(), 360);
  EXPECT_EQ(Screen::Height(), 640);
  Screen::AllowedRotations() = {.portrait = false, .portraitUpsideDown = false};
  Screen::RotateDevice(ScreenOrientation::LandscapeRight);
  Screen::RotateDevice(ScreenOrientation::Portrait);
  world::Frames();
  EXPECT_EQ(Screen::Orientation(), ScreenOrientation::LandscapeRight);
  EXPECT_EQ(Screen::Width(), 640);
  Screen::SetOrientation(ScreenOrientation::Portrait);  // the game itself may use any orientation
  EXPECT_TRUE(Screen::IsPortrait());
  EXPECT_EQ(Screen::DeviceSize(), Vector2(720, 1280));  // the window changes its size, too
  Screen::SetDeviceSize(720, 1280);                     // the event with which the window reports that
  Screen::RotateDevice(ScreenOrientation::LandscapeLeft);
  world::Frames();
  EXPECT_TRUE(Screen::IsPortrait());
  Screen::SetOrientation(ScreenOrientation::AutoRotation);  // follows the device's orientation
  world::Frames();
  EXPECT_EQ(Screen::Orientation(), ScreenOrientation::LandscapeLeft);
  EXPECT_EQ(Screen::DeviceSize(), Vector2(1280, 720));
  Screen::AllowedRotations() = {};
  Screen::SetResolution(960, 540);
  Screen::RotateDevice(ScreenOrientation::Portrait);  // before the new resolution applies
  world::Frames();
  EXPECT_EQ(Screen::Width(), 540);
  EXPECT_EQ(Screen::Height(), 960);
}

TEST(Screen, IsPaintedWithAllPixelsOfItsWindow) {
  for (const auto& [window, share] :
      {std::pair(Vector2(1366, 768), .75f), {{1149, 677}, .5f}, {{3839, 2159}, .17f}, {{601, 1301}, .3f}}) {
    Screen::SetDeviceSize(int(window.x), int(window.y));
    Screen::SetResolution(int(window.x * share), int(window.y * share));
    world::Frames();
    EXPECT_EQ(Screen::InterfaceSize(), window);
    EXPECT_NEAR(Screen::InterfaceScale(), 1 / share, .05f);
    Screen::RotateDevice(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
    world::Frames();
    EXPECT_EQ(Screen::InterfaceSize(), Vector2(window.y, window.x));
  }
  Screen::SetDeviceSize(1280, 720);
  Screen::SetResolution(300, 300);  // centred in the window
  world::Frames();
  EXPECT_EQ(Screen::InterfaceSize(), Vector2(720, 720));
}

TEST(Screen, HasTheWindowsResolutionAgainAfterFullScreen) {
  Screen::SetDeviceSize(1280, 720);
  Screen::SetResolution(640, 360);
  world::Frames();
  for (const auto& [isFull, size] : {std::pair(true, Vector2(1920, 1080)), {false, Vector2(1280, 720)}}) {
    Screen::SetResolution(640, 360);
    Screen::SetFullScreen(isFull);
    world::Frames();
    Screen::SetDeviceSize(int(size.x), int(size.y));
  }
  world::Frames();
  EXPECT_EQ(Screen::InterfaceScale(), 2);
}
