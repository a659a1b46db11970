#include <gtest/gtest.h>
#include <utility>
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/MouseSteering.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "game/vehicle/physics/SteeringDriver.h"
#include "tests/World.h"
using namespace engine;
using namespace KovraEngine;

namespace {
constexpr float frameTime = 1 / 60.f;  // s

// Simulates a finger or keys that control a steering driver.
template <class Driver> struct SteeringRig {
  Ref<Driver> driver = SceneObject::Create("player")->Add<Driver>();
  float step = frameTime;  // s
  bool hasBoosted = false;
  bool hasBraked = false;
  SteeringRig() {
    SceneObject::Create("timers")->Add<Timers>();
    driver->Initialize();
  }
  float Steering() const { return driver->Steering(); }
  void Run(int frames = 1) {
    while (frames-- > 0) {
      RunFrame(step);
      driver->Input()->Process();
      driver->UpdateSteering();
      hasBoosted |= driver->Input()->IsBoosting();
      hasBraked |= driver->Input()->IsBraking();
    }
  }
  // Moves the first finger evenly. As on a device, each movement arrives after a frame, and counts in the next one.
  void Drag(Vector2 start, Vector2 movement, int frames) {
    for (int i = 1; i <= frames; ++i) {
      Run();
      Input::TouchMove(1, start + movement * (float(i) / float(frames)));
    }
  }
  void Swipe(Vector2 start, Vector2 movement, int frames) {
    Input::TouchDown(1, start);
    Drag(start, movement, frames);
    Input::TouchUp(1);
    Run(3);
  }
};
// Converts a position from fractions of the screen to pixels, both from the lower left corner.
Vector2 At(float x, float y) { return {x * float(Screen::Width()), y * float(Screen::Height())}; }
}  // namespace

TEST(Steering, ALongerPressSteersMore) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.8f, .3f));
  rig.Run(2);
  const float early = rig.Steering();
  EXPECT_GT(early, 0);
  rig.Run(40);
  EXPECT_GT(rig.Steering(), .95f);
  EXPECT_GT(rig.Steering(), early + .3f);
  Input::TouchUp(1);
  rig.Run(2);
  EXPECT_EQ(rig.Steering(), 0);
}

TEST(Steering, TheLastFingerCounts) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.8f, .3f));
  rig.Run(40);
  Input::TouchDown(2, At(.2f, .3f));
  rig.Run(40);
  EXPECT_LT(rig.Steering(), -.95f);
  Input::TouchUp(2);
  rig.Run(40);
  EXPECT_GT(rig.Steering(), .95f) << "the first finger, which was held all along, should steer again";
}

TEST(Steering, TouchesOfTheHudDoNotSteer) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.8f, .9f));
  rig.Run(10);
  EXPECT_EQ(rig.Steering(), 0);
}

TEST(Steering, AFingerHeldSinceBeforeTheRaceSteers) {
  Input::TouchDown(1, At(.8f, .6f));
  RunFrame(frameTime);
  RunFrame(frameTime);
  SteeringRig<TapSteeringDriver> rig;
  rig.Run(40);
  EXPECT_GT(rig.Steering(), .9f);
  Input::TouchUp(1);
  rig.Run(3);
  EXPECT_EQ(rig.Steering(), 0);
  EXPECT_FALSE(rig.hasBoosted);
  EXPECT_FALSE(rig.hasBraked);
}

// After a respawn, the controls are cleared. A finger that stays down must steer on as before, and its next swipe must count.
TEST(Steering, AFingerHeldDuringARespawnKeepsWorking) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.8f, .3f));
  rig.Run(40);
  rig.driver->ClearSteering();
  rig.Run(4);
  EXPECT_GT(rig.Steering(), .9f);
  EXPECT_FALSE(rig.hasBoosted);

  rig.Drag(At(.8f, .3f), At(0, .24f), 6);
  Input::TouchUp(1);
  rig.Run(2);
  EXPECT_TRUE(rig.hasBoosted);
}

TEST(Steering, ARestingFingerIsLiftedAfterARespawnWithoutABoost) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.2f, .6f));
  rig.Run(10);
  rig.driver->ClearSteering();
  rig.Run(10);
  Input::TouchUp(1);
  rig.Run(2);
  EXPECT_FALSE(rig.hasBoosted);
}

TEST(Steering, ADragSteersByItsLength) {
  SteeringRig<DragSteeringDriver> rig;
  Input::TouchDown(1, At(.5f, .3f));
  rig.Drag(At(.5f, .3f), At(.3f, 0), 30);
  rig.Run();
  const float furthest = rig.Steering();
  EXPECT_GT(furthest, .5f);
  rig.Drag(At(.8f, .3f), At(-.3f, 0), 30);
  rig.Run();
  EXPECT_LT(rig.Steering(), furthest - .5f);
  Input::TouchUp(1);
  rig.Run(2);
  EXPECT_EQ(rig.Steering(), 0);
}

// Returns the steering after a short drag.
template <class Driver> static float SteeringAt(float sensitivity) {
  Reset();
  UserSettingsData::SetControlSensitivty(sensitivity);
  SteeringRig<Driver> rig;
  Input::TouchDown(1, At(.7f, .3f));
  rig.Drag(At(.7f, .3f), At(.03f, 0), 10);
  return rig.Steering();
}
TEST(Steering, HigherSensitivitySteersSooner) {
  EXPECT_GT(SteeringAt<TapSteeringDriver>(1), SteeringAt<TapSteeringDriver>(0) + .1f);
  EXPECT_GT(SteeringAt<DragSteeringDriver>(1), SteeringAt<DragSteeringDriver>(0) + .1f);
}

TEST(Steering, KeysAlsoWorkWithDragSteering) {
  SteeringRig<DragSteeringDriver> rig;
  Input::KeyDown(Key::Right);
  rig.Run(3);
  const float early = rig.Steering();
  rig.Run(30);
  EXPECT_GT(early, 0);
  EXPECT_GT(rig.Steering(), early + .3f);
  Input::KeyUp(Key::Right);
  Input::KeyDown(Key::Left);
  rig.Run(45);
  EXPECT_LT(rig.Steering(), -.95f);
  Input::KeyUp(Key::Left);
  Input::KeyDown(Key::Up);
  rig.Run(2);
  EXPECT_EQ(rig.Steering(), 0);
  EXPECT_TRUE(rig.hasBoosted);
  EXPECT_FALSE(rig.hasBraked);
}

TEST(Steering, SwipesBoostAndBrake) {
  struct Case {
    const char* direction;
    Vector2 movement;
    bool boosts = false;
    bool brakes = false;
  };
  for (const int frames : {6, 1})  // one frame, as on a slow machine
    for (const Case& each : {
             Case{.direction = "up", .movement = At(0, .25f), .boosts = true},
             Case{.direction = "down", .movement = At(0, -.25f), .brakes = true},
             Case{.direction = "sideways", .movement = At(.3f, 0)},
         }) {
      SCOPED_TRACE(testing::Message() << each.direction << " in " << frames << " frames");
      Reset();
      SteeringRig<TapSteeringDriver> rig;
      rig.Swipe(At(.6f, .4f), each.movement, frames);
      EXPECT_EQ(rig.hasBoosted, each.boosts);
      EXPECT_EQ(rig.hasBraked, each.brakes);
    }
}

TEST(Steering, ABoostSwipeHardlySteers) {
  const auto steeringDuring = [](Vector2 movement) {  // returns the sum of all frames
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
  const float swipe = steeringDuring(At(0, .2f)), press = steeringDuring(At(0, 0));
  EXPECT_LT(swipe, press / 2);
}

TEST(Steering, ShortKeyPressesSteerLessThanLongOnes) {
  for (const auto steering : {UserSettingsData::Steering::Tap, UserSettingsData::Steering::Drag}) {
    Reset();
    UserSettingsData::SetSteerControls(steering);
    SceneObject::Create("timers")->Add<Timers>();
    const auto driver = SceneObject::Create("player")->Add<PlayerCarInput>()->SteeringDriver();
    const auto steeringAfter = [&](int frames) {
      while (frames-- > 0) {
        RunFrame(frameTime);
        driver->Input()->Process();
        driver->UpdateSteering();
      }
      return driver->Steering();
    };
    Input::KeyDown(Key::Right);
    EXPECT_GT(steeringAfter(4), .15f);
    EXPECT_LT(steeringAfter(6), .75f);
    EXPECT_GT(steeringAfter(35), .95f);
    Input::KeyDown(Key::Left);
    EXPECT_LT(steeringAfter(45), -.95f);
    Input::KeyUp(Key::Left);
    EXPECT_LT(steeringAfter(4), .75f) << "the right key, which was held all along, should steer again";
  }
}

// A lower resolution of the picture must not change the length of a gesture.
TEST(Steering, SwipeLengthDoesNotDependOnTheResolution) {
  for (const char* quality : {"High", "High_50p"})
    for (const auto& [inches, boosts] : {std::pair{.25f, false}, {.4f, true}}) {
      Reset();
      UserSettingsData::SetQualityLevel(DQuality::GetQuality(quality));
      Storage::Set("QualitySet147", true);  // the player chose the quality
      world::Make<DeviceConfigurator>();
      world::Play(.1f);
      SteeringRig<TapSteeringDriver> rig;
      rig.Swipe(At(.6f, .4f), {0, inches * Screen::Density() * UserSettingsData::Quality()->resolutionScale}, 6);
      EXPECT_EQ(rig.hasBoosted, boosts) << inches << " inches in quality " << quality;
    }
}

TEST(Steering, ASwipeRightAfterSteeringBoosts) {
  SteeringRig<TapSteeringDriver> rig;
  Input::TouchDown(1, At(.9f, .4f));
  rig.Run(20);
  Input::TouchUp(1);
  rig.Swipe(At(.5f, .4f), At(0, .25f), 6);
  EXPECT_TRUE(rig.hasBoosted);
}

TEST(Steering, DragSteeringUsesTheChosenBoostGesture) {
  using enum eBoostControlType;
  for (const eBoostControlType chosen : {SwipeUp, DoubleTap, MultiTouchTap}) {
    Reset();
    SteeringRig<DragSteeringDriver> rig;
    rig.driver->Input()->SetBoostControlType(chosen);
    const auto boostsWithinSecond = [&] {
      rig.Run(60);
      return std::exchange(rig.hasBoosted, false);
    };
    rig.Swipe(At(.6f, .4f), At(0, .25f), 6);
    EXPECT_EQ(boostsWithinSecond(), chosen == SwipeUp);
    for (int taps = 0; taps < 2; ++taps) {
      Input::TouchDown(1, At(.4f, .4f));
      rig.Run(3);
      Input::TouchUp(1);
      rig.Run(3);
    }
    EXPECT_EQ(boostsWithinSecond(), chosen == DoubleTap);
    Input::TouchDown(1, At(.3f, .4f));
    rig.Run(10);
    Input::TouchDown(2, At(.7f, .4f));
    EXPECT_EQ(boostsWithinSecond(), chosen == MultiTouchTap);
  }
}

TEST(Steering, ChangedSettingsApplyDuringTheRace) {
  const Ref<PlayerCarInput> player = SceneObject::Create("player")->Add<PlayerCarInput>();
  const Ref<SteeringDriver> before = player->SteeringDriver();
  UserSettingsData::SetSteerControls(eSteeringType::Drag);
  EXPECT_NE(player->SteeringDriver(), before);
  UserSettingsData::SetBoostControls(eBoostControlType::MultiTouchTap);
  Input::TouchDown(1, At(.3f, .4f));
  bool hasBoosted = false;
  for (int i = 0; i < 30; ++i) {
    if (i == 10) Input::TouchDown(2, At(.7f, .4f));
    RunFrame(frameTime);
    hasBoosted |= player->SteeringDriver()->Input()->IsBoosting();
  }
  EXPECT_TRUE(hasBoosted);
}

TEST(Steering, ADiagonalSwipeBoostsAtAnyFrameRate) {
  for (const int framesPerSecond : {60, 30, 15}) {
    Reset();
    SteeringRig<DragSteeringDriver> rig;
    rig.step = 1 / float(framesPerSecond);
    const int seventhOfASecond = framesPerSecond / 7;  // frames
    rig.Swipe(At(.5f, .2f), {100, 300}, seventhOfASecond);
    EXPECT_TRUE(rig.hasBoosted) << "at " << framesPerSecond << " frames per second";
  }
}

TEST(Steering, ArrowKeysSteerBoostAndBrake) {
  SteeringRig<TapSteeringDriver> rig;
  Input::KeyDown(Key::Left);
  rig.Run(40);
  EXPECT_LT(rig.Steering(), -.95f);
  Input::KeyDown(Key::Right);  // the last key counts
  rig.Run(40);
  EXPECT_GT(rig.Steering(), .95f);
  Input::KeyUp(Key::Right);
  rig.Run(40);
  EXPECT_LT(rig.Steering(), -.95f);
  Input::KeyUp(Key::Left);
  Input::KeyDown(Key::Up);
  rig.Run(2);
  EXPECT_EQ(rig.Steering(), 0);
  EXPECT_TRUE(rig.hasBoosted);
  EXPECT_FALSE(rig.hasBraked);
  Input::KeyDown(Key::Down);
  rig.Run(2);
  EXPECT_TRUE(rig.hasBraked);
}

// MouseSteering works the other way round: dragging to the right steers to the left, as if turning the road instead of the car.
TEST(Steering, MouseSteeringIsInverted) {
  SceneObject::Create("timers")->Add<Timers>();
  Ref<MouseSteering> steering = SceneObject::Create("player")->Add<MouseSteering>();
  Input::TouchDown(1, At(.5f, .3f));
  RunFrame(frameTime);
  for (int i = 1; i <= 30; ++i) {
    Input::TouchMove(1, At(.5f + .01f * float(i), .3f));
    RunFrame(frameTime);
  }
  EXPECT_LT(steering->CurrentSteer(), -.5f);
  Input::TouchUp(1);
  RunFrame(frameTime);
  RunFrame(frameTime);
  EXPECT_EQ(steering->CurrentSteer(), 0);
}
