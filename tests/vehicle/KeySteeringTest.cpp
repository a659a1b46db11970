// Driving with the arrow keys.
#include <gtest/gtest.h>
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "tests/vehicle/SteeringRig.h"

using namespace engine;
using namespace KovraEngine;

TEST(KeySteering, ShortKeyPressesSteerLessThanLongOnes) {
  for (const auto steeringType : {eSteeringType::Tap, eSteeringType::Drag}) {
    Reset();
    UserSettingsData::SetSteerControls(steeringType);
    SceneObject::Create("timers")->Add<Timers>();
    const auto driver = SceneObject::Create("player")->Add<PlayerCarInput>()->SteeringDriver();
    const auto steeringAfterAnother = [&](int frames) {
      while (frames-- > 0) {
        RunFrame(steeringFrameTime);
        driver->Input()->Process();
        driver->UpdateSteering();
      }
      return driver->Steering();
    };
    Input::KeyDown(Key::Right);
    EXPECT_GT(steeringAfterAnother(4), .15f);
    EXPECT_LT(steeringAfterAnother(6), .75f);
    EXPECT_GT(steeringAfterAnother(35), .95f);
    Input::KeyDown(Key::Left);  // while the right key stays down
    EXPECT_LT(steeringAfterAnother(45), -.95f);
    Input::KeyUp(Key::Left);
    const float steering = steeringAfterAnother(4);
    EXPECT_GT(steering, 0) << "the right key, which was held all along, should steer again";
    EXPECT_LT(steering, .75f) << "it should begin gently";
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
