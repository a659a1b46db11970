#include <gtest/gtest.h>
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
constexpr float frame = 1 / 60.f;

// Simulates a finger or keys that control a steering driver.
template <class Driver> struct SteeringRig {
  Ref<Driver> driver = SceneObject::Create("player")->Add<Driver>();
  bool boosted = false, braked = false;
  float step = frame;  // s
  SteeringRig() {
    SceneObject::Create("timers")->Add<Timers>();
    driver->Initialize();
  }
  void Run(int frames = 1) {
    while (frames-- > 0) {
      RunFrame(step);
      driver->Input()->Process();
      driver->UpdateSteering();
      boosted |= driver->Input()->IsBoosting();
      braked |= driver->Input()->IsBraking();
    }
  }
  void Swipe(Vector2 from, Vector2 way, int frames) {
    Input::TouchDown(1, from);
    for (int i = 1; i <= frames; ++i) {
      Run();
      Input::TouchMove(1, from + way * (float(i) / float(frames)));
    }
    Input::TouchUp(1);
    Run(3);
  }
};
Vector2 At(float x, float y) { return {x * float(Screen::Width()), y * float(Screen::Height())}; }
}  // namespace

TEST(Steering, ATapSteersToItsSide) {
  SteeringRig<TapSteeringDriver> wheel;
  Input::TouchDown(1, At(.8f, .3f));
  wheel.Run(2);
  const float early = wheel.driver->Steering();
  wheel.Run(40);
  EXPECT_GT(early, 0);
  EXPECT_GT(wheel.driver->Steering(), .95f);
  EXPECT_GT(wheel.driver->Steering(), early + .3f) << "the longer it is held, the more";
  Input::TouchDown(2, At(.2f, .3f));  // the last finger counts
  wheel.Run(40);
  EXPECT_LT(wheel.driver->Steering(), -.95f);
  Input::TouchUp(2);
  wheel.Run(40);
  EXPECT_GT(wheel.driver->Steering(), .95f);
  Input::TouchUp(1);
  wheel.Run(2);
  EXPECT_EQ(wheel.driver->Steering(), 0);
  Input::TouchDown(1, At(.8f, .9f));  // in the area of the HUD
  wheel.Run(10);
  EXPECT_EQ(wheel.driver->Steering(), 0);
}

TEST(Steering, AFingerHeldSinceBeforeTheRaceSteers) {
  Input::TouchDown(1, At(.8f, .6f));
  RunFrame(frame);
  RunFrame(frame);
  SteeringRig<TapSteeringDriver> wheel;
  wheel.Run(40);
  EXPECT_GT(wheel.driver->Steering(), .9f);
  Input::TouchUp(1);
  wheel.Run(3);
  EXPECT_EQ(wheel.driver->Steering(), 0);
  EXPECT_FALSE(wheel.boosted || wheel.braked);
}

TEST(Steering, ADragSteersByItsLength) {
  SteeringRig<DragSteeringDriver> wheel;
  Input::TouchDown(1, At(.5f, .3f));
  wheel.Run();
  float x = .5f;
  for (int i = 0; i < 30; ++i) {
    x += .01f;
    Input::TouchMove(1, At(x, .3f));
    wheel.Run();
  }
  const float last = wheel.driver->Steering();
  EXPECT_GT(last, .5f);
  for (int i = 0; i < 30; ++i) {
    x -= .01f;
    Input::TouchMove(1, At(x, .3f));
    wheel.Run();
  }
  EXPECT_LT(wheel.driver->Steering(), last - .5f);
  Input::TouchUp(1);
  wheel.Run(2);
  EXPECT_EQ(wheel.driver->Steering(), 0);
}

template <class Driver> static float SteeredSoon(float sensitivity) {
  Reset();
  UserSettingsData::SetControlSensitivty(sensitivity);
  SteeringRig<Driver> wheel;
  Input::TouchDown(1, At(.7f, .3f));
  for (int i = 1; i <= 10; ++i) {
    wheel.Run();
    Input::TouchMove(1, At(.7f + .003f * float(i), .3f));
  }
  return wheel.driver->Steering();
}
TEST(Steering, HigherSensitivitySteersSooner) {
  EXPECT_GT(SteeredSoon<TapSteeringDriver>(1), SteeredSoon<TapSteeringDriver>(0) + .1f);
  EXPECT_GT(SteeredSoon<DragSteeringDriver>(1), SteeredSoon<DragSteeringDriver>(0) + .1f);
}

TEST(Steering, KeysAlsoWorkWithDragSteering) {
  SteeringRig<DragSteeringDriver> wheel;
  Input::KeyDown(Key::Right);
  wheel.Run(3);
  const float early = wheel.driver->Steering();
  wheel.Run(30);
  EXPECT_TRUE(early > 0 && wheel.driver->Steering() > early + .3f) << early;
  Input::KeyUp(Key::Right);
  Input::KeyDown(Key::Left);
  wheel.Run(45);
  EXPECT_LT(wheel.driver->Steering(), -.95f);
  Input::KeyUp(Key::Left);
  Input::KeyDown(Key::Up);
  wheel.Run(2);
  EXPECT_EQ(wheel.driver->Steering(), 0);
  EXPECT_TRUE(wheel.boosted && !wheel.braked);
}

TEST(Steering, SwipesBoostAndBrake) {
  for (const int frames : {6, 1})  // one frame, as on a slow machine
    for (auto [way, boosts, brakes] :
        {std::tuple{At(0, .25f), true, false}, {At(0, -.25f), false, true}, {At(.3f, 0), false, false}}) {
      Reset();
      SteeringRig<TapSteeringDriver> wheel;
      wheel.Swipe(At(.6f, .4f), way, frames);
      EXPECT_EQ(wheel.boosted, boosts) << way.x << " " << way.y << " in " << frames;
      EXPECT_EQ(wheel.braked, brakes) << way.x << " " << way.y << " in " << frames;
    }
}

TEST(Steering, ABoostSwipeHardlySteers) {
  const auto steered = [](Vector2 way) {
    Reset();
    SteeringRig<TapSteeringDriver> wheel;
    float sum = 0;
    Input::TouchDown(1, At(.8f, .3f));
    for (int i = 1; i <= 12; ++i) {
      wheel.Run();
      sum += wheel.driver->Steering();
      Input::TouchMove(1, At(.8f, .3f) + way * (float(i) / 12));
    }
    return sum;
  };
  EXPECT_LT(steered(At(0, .2f)), steered(At(0, 0)) / 2);
}

TEST(Steering, ShortKeyPressesSteerLessThanLongOnes) {
  for (const auto steering : {UserSettingsData::Steering::Tap, UserSettingsData::Steering::Drag}) {
    Reset();
    UserSettingsData::SetSteerControls(steering);
    SceneObject::Create("timers")->Add<Timers>();
    const auto driver = SceneObject::Create("player")->Add<PlayerCarInput>()->SteeringDriver();
    const auto steeredAfter = [&](int frames) {
      while (frames-- > 0) {
        RunFrame(frame);
        driver->Input()->Process();
        driver->UpdateSteering();
      }
      return driver->Steering();
    };
    Input::KeyDown(Key::Right);
    EXPECT_GT(steeredAfter(4), .15f);
    EXPECT_LT(steeredAfter(6), .75f);
    EXPECT_GT(steeredAfter(35), .95f);
    Input::KeyDown(Key::Left);
    EXPECT_LT(steeredAfter(45), -.95f);
    Input::KeyUp(Key::Left);
    EXPECT_LT(steeredAfter(4), .75f) << "back to the one that was held all along";
  }
}

// A lower resolution of the picture must not change the length of a gesture.
TEST(Steering, SwipeLengthDoesNotDependOnTheResolution) {
  for (const char* quality : {"High", "High_50p"})
    for (const float inches : {.25f, .4f}) {
      Reset();
      UserSettingsData::SetQualityLevel(DQuality::GetQuality(quality));
      Storage::Set("QualitySet147", true);  // the player chose the quality
      world::Make<DeviceConfigurator>();
      world::Play(.1f);
      SteeringRig<TapSteeringDriver> wheel;
      wheel.Swipe(At(.6f, .4f), {0, inches * Screen::Density() * UserSettingsData::Quality()->resolutionScale}, 6);
      EXPECT_EQ(wheel.boosted, inches > .31f) << quality << " " << inches;
    }
}

TEST(Steering, ASwipeRightAfterSteeringBoosts) {
  SteeringRig<TapSteeringDriver> wheel;
  Input::TouchDown(1, At(.9f, .4f));
  wheel.Run(20);
  Input::TouchUp(1);
  wheel.Swipe(At(.5f, .4f), At(0, .25f), 6);
  EXPECT_TRUE(wheel.boosted);
}

TEST(Steering, DragSteeringUsesTheChosenBoostGesture) {
  using enum eBoostControlType;
  for (const eBoostControlType chosen : {SwipeUp, DoubleTap, MultiTouchTap}) {
    Reset();
    SteeringRig<DragSteeringDriver> wheel;
    wheel.driver->Input()->SetBoostControlType(chosen);
    const auto boosts = [&] {
      wheel.Run(60);
      return std::exchange(wheel.boosted, false);
    };
    wheel.Swipe(At(.6f, .4f), At(0, .25f), 6);
    EXPECT_EQ(boosts(), chosen == SwipeUp);
    for (int taps = 0; taps < 2; ++taps) {
      Input::TouchDown(1, At(.4f, .4f));
      wheel.Run(3);
      Input::TouchUp(1);
      wheel.Run(3);
    }
    EXPECT_EQ(boosts(), chosen == DoubleTap);
    Input::TouchDown(1, At(.3f, .4f));
    wheel.Run(10);
    Input::TouchDown(2, At(.7f, .4f));
    EXPECT_EQ(boosts(), chosen == MultiTouchTap);
  }
}

TEST(Steering, ChangedSettingsApplyDuringTheRace) {
  const Ref<PlayerCarInput> player = SceneObject::Create("player")->Add<PlayerCarInput>();
  const Ref<SteeringDriver> before = player->SteeringDriver();
  UserSettingsData::SetSteerControls(eSteeringType::Drag);
  EXPECT_NE(player->SteeringDriver(), before);
  UserSettingsData::SetBoostControls(eBoostControlType::MultiTouchTap);
  Input::TouchDown(1, At(.3f, .4f));
  bool boosts = false;
  for (int frames = 0; frames < 30; ++frames) {
    if (frames == 10) Input::TouchDown(2, At(.7f, .4f));
    RunFrame(frame);
    boosts |= player->SteeringDriver()->Input()->IsBoosting();
  }
  EXPECT_TRUE(boosts);
}

TEST(Steering, ADiagonalSwipeBoostsAtAnyFrameRate) {
  for (const int rate : {60, 30, 15}) {
    Reset();
    SteeringRig<DragSteeringDriver> wheel;
    wheel.step = 1 / float(rate);
    wheel.Swipe(At(.5f, .2f), {100, 300}, rate / 7);
    EXPECT_TRUE(wheel.boosted) << rate;
  }
}

TEST(Steering, ArrowKeysSteerBoostAndBrake) {
  SteeringRig<TapSteeringDriver> wheel;
  Input::KeyDown(Key::Left);
  wheel.Run(40);
  EXPECT_LT(wheel.driver->Steering(), -.95f);
  Input::KeyDown(Key::Right);  // the last key counts
  wheel.Run(40);
  EXPECT_GT(wheel.driver->Steering(), .95f);
  Input::KeyUp(Key::Right);
  wheel.Run(40);
  EXPECT_LT(wheel.driver->Steering(), -.95f);
  Input::KeyUp(Key::Left);
  Input::KeyDown(Key::Up);
  wheel.Run(2);
  EXPECT_EQ(wheel.driver->Steering(), 0);
  EXPECT_TRUE(wheel.boosted && !wheel.braked);
  Input::KeyDown(Key::Down);
  wheel.Run(2);
  EXPECT_TRUE(wheel.braked);
}

// MouseSteering works the other way round: dragging to the right steers to the left, as if turning the road instead of the car.
TEST(Steering, MouseSteeringIsInverted) {
  SceneObject::Create("timers")->Add<Timers>();
  Ref<MouseSteering> wheel = SceneObject::Create("player")->Add<MouseSteering>();
  Input::TouchDown(1, At(.5f, .3f));
  RunFrame(frame);
  for (int i = 1; i <= 30; ++i) {
    Input::TouchMove(1, At(.5f + .01f * float(i), .3f));
    RunFrame(frame);
  }
  EXPECT_LT(wheel->CurrentSteer(), -.5f);
  Input::TouchUp(1);
  RunFrame(frame);
  RunFrame(frame);
  EXPECT_EQ(wheel->CurrentSteer(), 0);
}
