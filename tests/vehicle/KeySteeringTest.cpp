// Driving with the arrow keys.
#include <gtest/gtest.h>
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "tests/vehicle/SteeringRig.h"

using namespace engine;
using namespace KovraEngine;

// The steering of a player, with one of the two controls for touch screens. Both accept keys, too.
struct KeySteering : testing::TestWithParam<eSteeringType> {
  KeySteering() {
    Reset();
    UserSettingsData::SetSteerControls(GetParam());
    SceneObject::Create("timers")->Add<Timers>();
    driver = SceneObject::Create("player")->Add<PlayerCarInput>()->SteeringDriver();
  }
  // Goes on from the state the last call left, so the frames of several calls add up. Each pass
  // runs the frame first, then processes the input and moves the steering.
  float SteeringAfterAnother(int frames) {
    while (frames-- > 0) {
      RunFrame(steeringFrameTime);
      driver->Input()->Process();
      driver->UpdateSteering();
    }
    return driver->Steering();
  }
  Ref<SteeringDriver> driver;
};
INSTANTIATE_TEST_SUITE_P(BothControls, KeySteering, testing::Values(eSteeringType::Tap, eSteeringType::Drag));

TEST_P(KeySteering, ShortKeyPressesSteerLessThanLongOnes) {
  // The key stays down throughout, so the checks look at 4, 10 and 45 frames after the press.
  Input::KeyDown(Key::Right);
  EXPECT_GT(SteeringAfterAnother(4), .15f);
  EXPECT_LT(SteeringAfterAnother(6), .75f);
  EXPECT_GT(SteeringAfterAnother(35), .95f);
}

TEST_P(KeySteering, TheLaterOfTwoKeysSteersUntilItIsReleased) {
  Input::KeyDown(Key::Right);
  SteeringAfterAnother(45);
  // The right key is not released, so from here both keys are held and the order of the presses
  // decides.
  Input::KeyDown(Key::Left);
  EXPECT_LT(SteeringAfterAnother(45), -.95f);
  Input::KeyUp(Key::Left);
  const float steering = SteeringAfterAnother(4);
  EXPECT_GT(steering, 0) << "the right key, which is still held, should steer again";
  EXPECT_LT(steering, .75f) << "it should begin gently";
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
  // The left key has been down since the start, so it must take over again without a new press.
  Input::KeyUp(Key::Right);
  rig.Run(45);
  EXPECT_LT(rig.Steering(), -.95f);

  Input::KeyUp(Key::Left);
  Input::KeyDown(Key::Up);
  // No steering key is held now, so two frames must be enough to go from beyond -.95 to exactly 0.
  rig.Run(2);
  EXPECT_EQ(rig.Steering(), 0);
  EXPECT_TRUE(rig.hasBoosted);
  // Must be false before the down key is pressed, or the last check would prove nothing.
  EXPECT_FALSE(rig.hasBraked);
  Input::KeyDown(Key::Down);
  rig.Run(2);
  EXPECT_TRUE(rig.hasBraked);
}

TEST(ArrowKeys, SteerBoostAndBrake) {
  ExpectArrowKeysToDrive<TapSteeringDriver>();
  ExpectArrowKeysToDrive<DragSteeringDriver>();
}
