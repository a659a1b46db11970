// Driving with the arrow keys.
#include <gtest/gtest.h>
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "tests/vehicle/SteeringRig.h"

using namespace engine;
using namespace KovraEngine;

TEST(KeySteering, ShortKeyPressesSteerLessThanLongOnes) {
  for (const auto steering : {eSteeringType::Tap, eSteeringType::Drag}) {
    Reset();
    UserSettingsData::SetSteerControls(steering);
    SceneObject::Create("timers")->Add<Timers>();
    const auto driver = SceneObject::Create("player")->Add<PlayerCarInput>()->SteeringDriver();
    const auto steeringAfter = [&](int frames) {
      while (frames-- > 0) {
        RunFrame(steeringFrameTime);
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

template <class Driver> static void ExpectArrowKeysToDrive() {
  Reset();
  SteeringRig<Driver> rig;
  Input::KeyDown(Key::Left);
  rig.Run(45);
  EXPECT_LT(rig.Steering(), -.95f);
  Input::KeyDown(Key::Right);  // the last key counts
  rig.Run(45);
  EXPECT_GT(rig.Steering(), .95f);
  Input::KeyUp(Key::Right);
  rig.Run(45);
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

TEST(KeySteering, ArrowKeysSteerBoostAndBrake) {
  ExpectArrowKeysToDrive<TapSteeringDriver>();
  ExpectArrowKeysToDrive<DragSteeringDriver>();
}
