// How the camera follows the player's car, and how large and where the picture shows the car.
#include "game/race/cameras/CameraHeightNode.h"
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(CarCamera, StaysBehindTheCarAndKeepsItInThePicture) {
  struct Phase {
    float steer;
    float duration;  // s
  };
  CameraBench view;
  view.SetSpeed(1);
  for (const auto& [steer, duration] : {Phase{0, 6}, {1, 3}, {-1, 3}, {0, 3}}) {
    SCOPED_TRACE(steer);
    for (float time = 0; time < duration; time += .5f) {
      view.HoldSteering(steer, {.seconds = .5f});
      EXPECT_LT(view.ChaseOffset().z, -4);
      EXPECT_NEAR(Magnitude(view.ChaseOffset()), 9.5f, 3);
      EXPECT_NEAR(view.CarInPicture().x, 0, .5f);
      EXPECT_NEAR(view.CarInPicture().y, -.2f, .35f);  // a little below the middle
    }
  }
}

TEST(CarCamera, IsBehindTheCarAtOnceAfterARespawn) {
  CameraBench view;
  view.DriveAt(60);
  const float distance = Magnitude(view.ChaseOffset());
  view.player->RespawnAt({300, 0, 100}, AngleAxis(90, Vector3Up), {.enableCameraSequence = true});
  EXPECT_LT(view.ChaseOffset().z, -5);
  EXPECT_NEAR(Magnitude(view.ChaseOffset()), distance, 1);  // grows only gradually, although the car now stands
}

TEST(CarCamera, SwingsOutInABendAndLeansIntoIt) {
  CameraBench view;
  view.DriveAt(45);
  for (const float steer : {1.f, -1.f}) {
    view.HoldSteering(steer, {.seconds = 1.75f});
    EXPECT_GT(view.ChaseOffset().x * steer, 3);
    const Vector3 right = view.ChaseCamera().NormalGameplayRotation() * Vector3Right;
    EXPECT_GT(right.y * steer, .1f);
  }
}

// ---- both formats of the screen

TEST(CarCamera, ShowsTheCarLargeInLandscapeFormat) {
  SetScreenFormat(ScreenFormat::Landscape);
  CameraBench view;
  view.DriveAt(60);
  constexpr float minWidth = .075f;  // share of the picture's width
  EXPECT_GT(WidthInPicture(view.RenderCamera(), view.Position(), /*width=*/2), minWidth);
}

TEST(CarCamera, ShowsMoreRoadThanSkyInPortraitFormat) {
  SetScreenFormat(ScreenFormat::Portrait);
  CameraBench view;
  view.DriveAt(60);
  const Vector3 horizon = view.Eye() + Vector3(0, 0, 1000);
  const float shareBelowHorizon = view.RenderCamera().WorldToViewport(horizon).y;
  EXPECT_NEAR(shareBelowHorizon, .62f, .06f);
  EXPECT_NEAR(view.CarInPicture().y, -.2f, .2f);
}

// The player's steering depends on the camera, which has to turn further in portrait format to show a sliding car. Both formats
// must lead to the same drive nevertheless.
TEST(CarCamera, DoesNotChangeTheHandlingInPortraitFormat) {
  const auto positionAfterBend = [](ScreenFormat format) {
    Reset();
    SetScreenFormat(format);
    CameraBench view;
    view.DriveAt(45);
    view.HoldSteering(1, {.seconds = 3});
    return view.Position();
  };
  EXPECT_LT(Distance(positionAfterBend(ScreenFormat::Landscape), positionAfterBend(ScreenFormat::Portrait)), .01f);
}

static void ExpectWholeCarInPicture(CameraBench& view) {
  constexpr float halfWidth = .9f, halfLength = 2.8f;  // m
  for (const float x : {-halfWidth, halfWidth})
    for (const float z : {-halfLength, halfLength}) {
      const Vector3 corner = view.player->object->Transform()->TransformPoint({x, .5f, z});
      EXPECT_TRUE(IsInPicture(view.RenderCamera(), corner)) << "corner " << x << ", " << z;
    }
}

TEST(CarCamera, ShowsTheWholeCarDuringADrift) {
  constexpr float turnPerFrame = 1.5f, driftAngle = 40;  // degrees
  for (const ScreenFormat format : {ScreenFormat::Portrait, ScreenFormat::Landscape}) {
    SCOPED_TRACE(testing::PrintToString(format));
    Reset();
    SetScreenFormat(format);
    CameraBench view;
    view.DriveAt(70);
    for (int frame = 0; frame < 90; ++frame) {
      SCOPED_TRACE(frame);
      const float angle = std::min(float(frame) * turnPerFrame, driftAngle);
      view.player->object->Transform()->SetRotation(Euler(0, angle, 0));
      view.Handling().SetVelocity({0, 0, 80});  // the car continues straight ahead
      view.Run(1 / 60.f);
      ExpectWholeCarInPicture(view);
    }
  }
}

// ---- tall vehicles

namespace {
struct Traffic {
  bool isLorryAhead = false;
  float playersExtraHeight = 0;  // m by which the player's car is taller than others
};
}  // namespace

// Returns the camera's position relative to the player's car, which stands behind another vehicle.
static Vector3 ChaseOffsetIn(const Traffic& traffic) {
  Reset();
  CameraBench view;
  view.AddRival("gtx", {0, 0, 14})->Handling()->isBigVehicle = traffic.isLorryAhead;
  view.player->vehicle->CarData->cameraHeightOffset = traffic.playersExtraHeight;
  view.SetSpeed(0);
  view.HoldCars();
  view.Run(2);
  return view.ChaseOffset();
}

TEST(CarCamera, RisesToLookOverALorry) {
  const float usualHeight = ChaseOffsetIn({}).y;
  EXPECT_GT(ChaseOffsetIn({.isLorryAhead = true}).y, usualHeight + 1);
}

TEST(CarCamera, KeepsALargerDistanceFromATallCar) {
  const float usualZ = ChaseOffsetIn({}).z;
  EXPECT_LT(ChaseOffsetIn({.playersExtraHeight = 4}).z, usualZ - 4);
}

// ---- jumps

static void ExpectSmoothJump(CameraBench& view) {
  view.SetSpeed(60);
  view.Run(.5f);
  view.Handling().SetVelocity({0, 12, 60});
  const auto pitch = [&] { return std::asin((view.ChaseCamera().NormalGameplayRotation() * Vector3Forward).y) * Rad2Deg; };
  float lastPitch = pitch();
  float highestJump = 0;  // m
  view.Watch(3, [&] {
    EXPECT_LT(std::abs(pitch() - lastPitch), 3) << "the camera tilts too fast, in degrees per frame";
    EXPECT_GT(view.ChaseCamera().NormalGameplayPosition().y, view.Position().y) << "the camera is below the car";
    lastPitch = pitch();
    highestJump = std::max(highestJump, view.Position().y);
  });
  EXPECT_GT(highestJump, 4) << "the car hardly leaves the ground, so the test proves nothing";
}

TEST(CarCamera, FollowsJumpsSmoothly) {
  CameraBench view;
  ExpectSmoothJump(view);
}

TEST(CarCamera, FollowsJumpsSmoothlyUnderALowRoof) {
  CameraBench view;
  for (float z = 20; z < 140; z += 10) {  // nodes that keep the camera low
    const Ref<CameraHeightNode> roof = SceneObject::Create("roof", view.level->object)->Add<CameraHeightNode>();
    roof->object->Transform()->SetPosition({0, 2.6f, z});
    roof->radius = 24;
    roof->ignoreIfCarAboveNode = true;
    roof->useHardLimiterAtTransformY = false;
    roof->yValueShift = -1;
  }
  ExpectSmoothJump(view);
}

TEST(CarCamera, SinksForAMomentAsTheCarLands) {
  CameraBench view;
  view.DriveAt(30);
  const float before = view.ChaseOffset().y;
  view.ChaseCamera().GroundSlam(2);
  view.Run(.2f);
  const float lowest = view.ChaseOffset().y;
  EXPECT_LT(lowest, before - .5f);
  view.Run(.4f);
  EXPECT_GT(view.ChaseOffset().y, lowest);
}
