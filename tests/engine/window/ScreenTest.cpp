/*
 * Checks how the sizes of window, picture and interface follow from one another when the device
 * turns, the game fixes an orientation, or the resolution or window changes. The fixture sets a
 * window and a picture of half its width and height, then runs frames so that each test starts
 * with both applied. Most tests request a change through Screen's static functions, let
 * world::Frames apply it and compare the resulting sizes. Screen's state is shared by the whole
 * program, so a test relies on the fixture's constructor for its start.
 */
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

static Vector2 PictureSize() { return {Screen::Width(), Screen::Height()}; }

// A device of 1280 x 720 pixels. The picture, which cameras draw, has half the resolution; the interface over it has all pixels.
struct ScreenTest : testing::Test {
  ScreenTest() {
    Screen::SetDeviceSize(1280, 720);
    Screen::SetResolution(640, 360);
    world::Frames();
  }
  static void Rotate(ScreenOrientation to) {
    Screen::RotateDevice(to);
    world::Frames();
  }
};

// ---- orientation

TEST_F(ScreenTest, ThePictureTurnsWithTheDevice) {
  EXPECT_EQ(PictureSize(), Vector2(640, 360));
  Rotate(ScreenOrientation::Portrait);
  EXPECT_EQ(PictureSize(), Vector2(360, 640));
}

// The allowed turn to LandscapeRight comes first, so that the refused one has a definite
// orientation to leave in place.
TEST_F(ScreenTest, ThePictureDoesntTurnToOrientationsThatArentAllowed) {
  Screen::SetAllowedRotations({.portrait = false, .portraitUpsideDown = false});
  Rotate(ScreenOrientation::LandscapeRight);
  Rotate(ScreenOrientation::Portrait);
  EXPECT_EQ(Screen::Orientation(), ScreenOrientation::LandscapeRight);
  EXPECT_EQ(PictureSize(), Vector2(640, 360));
}

TEST_F(ScreenTest, TheGameCanSetAnyOrientation) {
  Screen::SetAllowedRotations({.portrait = false, .portraitUpsideDown = false});
  // No frames run between this call and the checks: an orientation set by the game must show at
  // once, even one that is closed to rotation by the device.
  Screen::SetOrientation(ScreenOrientation::Portrait);
  EXPECT_TRUE(Screen::IsPortrait());
  EXPECT_EQ(Screen::DeviceSize(), Vector2(720, 1280)) << "the window turns, too";
}

TEST_F(ScreenTest, AnOrientationThatTheGameSetsStaysUntilAutoRotation) {
  Screen::SetOrientation(ScreenOrientation::Portrait);
  Rotate(ScreenOrientation::LandscapeLeft);
  EXPECT_TRUE(Screen::IsPortrait());
  // The device isn't turned again after this. The LandscapeLeft expected below is the turn that
  // was ignored above, so it must have been remembered.
  Screen::SetOrientation(ScreenOrientation::AutoRotation);
  world::Frames();
  EXPECT_EQ(Screen::Orientation(), ScreenOrientation::LandscapeLeft);
  EXPECT_EQ(Screen::DeviceSize(), Vector2(1280, 720));
}

TEST_F(ScreenTest, ATurnAlsoAppliesToAResolutionThatIsStillToCome) {
  // No frame runs before the turn, so the new resolution is still pending when Rotate is called.
  // The turn must swap 960 x 540 and not the old 640 x 360.
  Screen::SetResolution(960, 540);
  Rotate(ScreenOrientation::Portrait);
  EXPECT_EQ(PictureSize(), Vector2(540, 960));
}

// ---- the interface

TEST_F(ScreenTest, TheInterfaceHasAllPixelsOfTheWindow) {
  const struct {
    Vector2 window;
    float resolution;  // width and height of the picture, as a share of the window's; the picture's size is rounded down
  } cases[] = {{{1366, 768}, .75f}, {{1149, 677}, .5f}, {{3839, 2159}, .17f}, {{601, 1301}, .3f}};
  for (const auto& [window, resolution] : cases) {
    Screen::SetDeviceSize(int(window.x), int(window.y));
    Screen::SetResolution(int(window.x * resolution), int(window.y * resolution));
    world::Frames();
    EXPECT_EQ(Screen::InterfaceSize(), window);
    // Rounding down makes the scale slightly inexact, hence the tolerance. For 3839 pixels and
    // .17, the picture is 652 wide, and 3839 / 652 is 5.888 instead of 5.882.
    EXPECT_NEAR(Screen::InterfaceScale(), 1 / resolution, .05f);
  }
}

TEST_F(ScreenTest, TheInterfaceTurnsWithTheDevice) {
  Rotate(ScreenOrientation::Portrait);
  EXPECT_EQ(Screen::InterfaceSize(), Vector2(720, 1280));
}

TEST_F(ScreenTest, TheInterfaceHasThePicturesShape) {
  Screen::SetResolution(300, 300);
  world::Frames();
  // The largest square that fits into 1280 x 720 has sides of 720.
  EXPECT_EQ(Screen::InterfaceSize(), Vector2(720, 720));
}

// The window is resized a frame after SetFullScreen. Until then, its old size must not determine the interface's resolution.
TEST_F(ScreenTest, TheInterfaceKeepsItsResolutionAfterFullScreen) {
  const auto switchMode = [](bool isFullScreen, Vector2 newWindow) {
    Screen::SetResolution(640, 360);
    Screen::SetFullScreen(isFullScreen);
    world::Frames();
    // The new window size comes only after the frames, which therefore still see the old one.
    Screen::SetDeviceSize(int(newWindow.x), int(newWindow.y));
  };
  switchMode(/*isFullScreen=*/true, {1920, 1080});
  switchMode(/*isFullScreen=*/false, {1280, 720});
  world::Frames();
  EXPECT_EQ(Screen::InterfaceScale(), 2);
}
