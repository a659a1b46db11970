// Steering with fingers. SwipesTest.cpp and KeySteeringTest.cpp have the other ways to control a car.
#include <gtest/gtest.h>
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/MouseSteering.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "tests/vehicle/SteeringRig.h"

using namespace engine;
using namespace KovraEngine;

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
  Input::TouchDown(1, At(.8f, .9f));  // in the top quarter of the screen
  rig.Run(10);
  EXPECT_EQ(rig.Steering(), 0);
}

TEST(Steering, AFingerHeldSinceBeforeTheRaceSteers) {
  Input::TouchDown(1, At(.8f, .6f));
  RunFrame(steeringFrameTime);
  RunFrame(steeringFrameTime);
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

TEST(Steering, LiftingARestingFingerAfterARespawnDoesNotBoost) {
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

TEST(Steering, ChangedSettingsApplyDuringTheRace) {
  const Ref<PlayerCarInput> player = SceneObject::Create("player")->Add<PlayerCarInput>();
  const Ref<SteeringDriver> before = player->SteeringDriver();
  UserSettingsData::SetSteerControls(eSteeringType::Drag);
  EXPECT_NE(player->SteeringDriver(), before);
  UserSettingsData::SetBoostControls(eBoostControlType::MultiTouchTap);
  Input::TouchDown(1, At(.3f, .4f));
  constexpr int secondTouch = 10;  // frame in which a second finger taps, which triggers a boost
  bool hasBoosted = false;
  for (int i = 0; i < 30; ++i) {
    if (i == secondTouch) Input::TouchDown(2, At(.7f, .4f));
    RunFrame(steeringFrameTime);
    hasBoosted |= player->SteeringDriver()->Input()->IsBoosting();
  }
  EXPECT_TRUE(hasBoosted);
}

// MouseSteering works the other way round: dragging to the right steers to the left, as if turning the road instead of the car.
TEST(Steering, MouseSteeringIsInverted) {
  SceneObject::Create("timers")->Add<Timers>();
  Ref<MouseSteering> steering = SceneObject::Create("player")->Add<MouseSteering>();
  Input::TouchDown(1, At(.5f, .3f));
  RunFrame(steeringFrameTime);
  for (int i = 1; i <= 30; ++i) {
    Input::TouchMove(1, At(.5f + .01f * float(i), .3f));
    RunFrame(steeringFrameTime);
  }
  EXPECT_LT(steering->CurrentSteer(), -.5f);
  Input::TouchUp(1);
  RunFrame(steeringFrameTime);
  RunFrame(steeringFrameTime);
  EXPECT_EQ(steering->CurrentSteer(), 0);
}
