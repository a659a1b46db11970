// Gestures that boost and brake.
#include <gtest/gtest.h>
#include <utility>
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserSettingsData.h"
#include "tests/vehicle/SteeringRig.h"

using namespace engine;
using namespace KovraEngine;

TEST(Swipes, SwipesBoostAndBrake) {
  struct Case {
    const char* direction;
    Vector2 movement;
    bool boosts = false;
    bool brakes = false;
  };
  // Drag splits the movement evenly over the frames. In 6 frames, each step of the upward swipe is
  // about 4% of the screen's height; in a single frame, the whole movement arrives at once.
  constexpr int usualFrames = 6, framesOnSlowMachine = 1;
  for (const int frames : {usualFrames, framesOnSlowMachine})
    for (const Case& each : {
             Case{.direction = "up", .movement = At(0, .25f), .boosts = true},
             Case{.direction = "down", .movement = At(0, -.25f), .brakes = true},
             Case{.direction = "sideways", .movement = At(.3f, 0)},
         }) {
      SCOPED_TRACE(testing::Message() << each.direction << " in " << frames << " frames");
      Reset();
      SteeringRig<TapSteeringDriver> rig;
      rig.Swipe(At(.6f, .4f), each.movement, frames);
      // Compares both flags in each case, so that an upward swipe that also brakes fails, and so
      // does a sideways one that does anything.
      EXPECT_EQ(rig.hasBoosted, each.boosts);
      EXPECT_EQ(rig.hasBraked, each.brakes);
    }
}

TEST(Swipes, ABoostSwipeHardlySteers) {
  // Adds up the steering of 12 frames. Each frame is read before the next movement is sent, so the
  // sum covers the touch and the first 11 steps; the twelfth is sent but no longer read.
  const auto totalSteeringDuring = [](Vector2 movement) {
    Reset();
    SteeringRig<TapSteeringDriver> rig;
    float sum = 0;
    Input::TouchDown(1, At(.8f, .3f));
    for (int i = 1; i <= 12; ++i) {
      rig.Run();
      sum += rig.Steering();
      Input::TouchMove(1, At(.8f, .3f) + movement * (float(i) / 12));
    }
    return sum;
  };
  // A press without movement at the same place is the yardstick: it shows how much the finger
  // would steer if it weren't swiping.
  const float swipe = totalSteeringDuring(At(0, .2f)), press = totalSteeringDuring(At(0, 0));
  EXPECT_LT(swipe, press / 2);
}

// A lower resolution of the picture must not change the length of a gesture.
TEST(Swipes, SwipeLengthDoesNotDependOnTheResolution) {
  // The length that a swipe needs must lie between 0.25 and 0.4 inches in both qualities.
  for (const char* quality : {"High", "High_50p"})
    for (const auto& [inches, boosts] : {std::pair{.25f, false}, {.4f, true}}) {
      Reset();
      UserSettingsData::SetQualityLevel(DQuality::GetQuality(quality));
      Storage::Set("QualitySet147", true);  // the player chose the quality
      world::Make<DeviceConfigurator>();
      world::Play(.1f);
      SteeringRig<TapSteeringDriver> rig;
      // Touch positions are in pixels of the scaled picture. With 400 pixels per inch and a scale
      // of 0.5, for example, 0.4 inches are 80 pixels instead of 160.
      const float pixels = inches * Screen::Density() * UserSettingsData::Quality()->resolutionScale;
      rig.Swipe(At(.6f, .4f), {0, pixels}, 6);
      EXPECT_EQ(rig.hasBoosted, boosts) << inches << " inches in quality " << quality;
    }
}

TEST(Swipes, ASwipeRightAfterSteeringBoosts) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.9f, .4f));
  rig.Run(20);
  Input::TouchUp(1);
  // Swipe puts the same finger down again before a frame has run, so the end of the press and the
  // start of the swipe fall into the same frame.
  rig.Swipe(At(.5f, .4f), At(0, .25f), 6);
  EXPECT_TRUE(rig.hasBoosted);
}

TEST(Swipes, ADiagonalSwipeBoostsAtAnyFrameRate) {
  for (const int framesPerSecond : {60, 30, 15}) {
    Reset();
    SteeringRig<DragSteeringDriver> rig;
    rig.step = 1 / float(framesPerSecond);
    // The division drops the remainder, which gives 8, 4 and 2 frames. Each of these lasts 0.13 s,
    // so only the number of steps differs between the frame rates.
    const int seventhOfASecond = framesPerSecond / 7;  // frames
    // Given in pixels rather than with At, so that the shape of the screen doesn't change the
    // angle, which is about 72 degrees from the horizontal.
    const Vector2 mostlyUp(100, 300);                  // pixels
    rig.Swipe(At(.5f, .2f), mostlyUp, seventhOfASecond);
    EXPECT_TRUE(rig.hasBoosted) << "at " << framesPerSecond << " frames per second";
  }
}

TEST(Swipes, DragSteeringUsesTheChosenBoostGesture) {
  using enum eBoostControlType;
  for (const eBoostControlType chosen : {SwipeUp, DoubleTap, MultiTouchTap}) {
    Reset();
    SteeringRig<DragSteeringDriver> rig;
    rig.driver->Input()->SetBoostControlType(chosen);
    // Reads the flag and clears it, so that each gesture is judged on its own. The 60 frames also
    // separate a gesture from the taps that follow.
    const auto boostsWithinSecond = [&] {
      rig.Run(60);
      return std::exchange(rig.hasBoosted, false);
    };
    rig.Swipe(At(.6f, .4f), At(0, .25f), 6);
    EXPECT_EQ(boostsWithinSecond(), chosen == SwipeUp);

    // A double tap
    for (int taps = 0; taps < 2; ++taps) {
      Input::TouchDown(1, At(.4f, .4f));
      rig.Run(3);
      Input::TouchUp(1);
      rig.Run(3);
    }
    EXPECT_EQ(boostsWithinSecond(), chosen == DoubleTap);

    // A tap with a second finger while the first one steers
    Input::TouchDown(1, At(.3f, .4f));
    rig.Run(10);
    // Neither finger is lifted before the check, so the boost has to come from the second touch
    // itself.
    Input::TouchDown(2, At(.7f, .4f));
    EXPECT_EQ(boostsWithinSecond(), chosen == MultiTouchTap);
  }
}

TEST(Swipes, TheRemainingFingerCanSwipe) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.8f, .3f));
  rig.Run(10);
  Input::TouchDown(2, At(.2f, .5f));
  rig.Run(10);
  Input::TouchUp(2);
  rig.Run(10);
  // Uses Drag instead of Swipe because the first finger is still down, and Swipe would begin with
  // a new touch.
  rig.Drag(At(.8f, .3f), At(0, .25f), 6);
  Input::TouchUp(1);
  rig.Run(3);
  EXPECT_TRUE(rig.hasBoosted);
}
