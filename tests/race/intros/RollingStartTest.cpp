// Races that begin with moving cars.
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "game/race/cameras/CarCamera.h"
#include "tests/race/Picture.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// Returns whether the car is within the picture, and near enough to be recognised.
static bool IsLargeEnough(const Camera& camera, const DriftCar& car) {
  // The picture may show at most this many m from top to bottom, at the car's distance.
  constexpr float maxPictureHeight = 40;
  const float distance = camera.WorldToViewport(PositionOf(car)).z;
  const float pictureHeight = 2 * distance * std::tan(camera.fieldOfView * Deg2Rad / 2);
  return IsInPicture(camera, PositionOf(car)) && pictureHeight < maxPictureHeight;
}

namespace {
struct RollingStart : testing::TestWithParam<const char*> {
  WholeRace whole;
  RollingStart() {
    whole.rules.introType = GetParam();
    whole.Load();
  }
  const auto& Rivals() { return whole.race->CarManager()->GetRivalCarsNonAlloc(); }
  bool IsRolling() const { return whole.race->EngineState() == rollingStart; }
};
}  // namespace

TEST_P(RollingStart, FilmsTheCars) {
  whole.race->StartRace();
  const auto isVisible = [&](const Ref<DriftCar>& car) { return IsLargeEnough(*whole.race->Camera()->Camera(), *car); };
  float emptyTime = 0;  // total time in s during which no car is large enough to see
  for (float time = 0; IsRolling() && time < 15; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    if (std::ranges::none_of(whole.race->CarManager()->GetAllCarsNonAlloc(), isVisible)) emptyTime += 1 / 60.f;
    EXPECT_TRUE(IsFinite(PositionOf(*whole.race->Camera()->Camera()))) << "the camera has no valid position";
  }
  EXPECT_LT(emptyTime, 1.5f);
}

TEST_P(RollingStart, HasSharperShadowsSinceTheCameraIsCloseToTheCars) {
  const float shadowDistance = Quality().shadowDistance;
  whole.race->StartRace();
  EXPECT_LT(Quality().shadowDistance, shadowDistance);
  ASSERT_TRUE(whole.PlayUntil(running, 8));
  EXPECT_EQ(Quality().shadowDistance, shadowDistance);
}

TEST_P(RollingStart, LeadsIntoTheRaceAtFullSpeed) {
  whole.race->StartRace();
  ASSERT_TRUE(IsRolling());
  const Vector3 start = GameEngine::CarPosition();
  constexpr float minRollingSpeed = 35, minPlayerSpeed = 20, minRivalSpeed = 15;  // m/s; the last two after the intro
  for (auto& rival : Rivals()) EXPECT_GT(rival->Handling()->velocity().z, minRollingSpeed);
  float time = 0;
  for (; IsRolling() && time < 15; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    EXPECT_LT(whole.race->TimeElapsed(), .02f) << "the race's clock runs already";
  }
  ASSERT_EQ(whole.race->EngineState(), running);
  EXPECT_GT(time, 2);
  EXPECT_LT(time, 8);
  EXPECT_GT(whole.Player().Handling()->VelocityMagnitude(), minPlayerSpeed);
  EXPECT_GT(Distance(GameEngine::CarPosition(), start), 50);
  for (auto& rival : Rivals()) EXPECT_GT(rival->Handling()->VelocityMagnitude(), minRivalSpeed);
  world::Play(2);
  EXPECT_FALSE(whole.race->CurrentScriptedSequence()) << "the camera isn't behind the car again";
  EXPECT_FLOAT_EQ(Clock::scale, 1);
}

INSTANTIATE_TEST_SUITE_P(OfEachKind, RollingStart,
    testing::Values(
        "rolling_frontOnPassThrough", "rolling_aerialSlowMo", "rolling_cameraCuts", "rolling_overShoulder", "rolling_random"));

TEST(RollingStarts, PortraitFormatHasAWiderFieldOfView) {
  const auto fieldOfView = [](ScreenFormat format) {
    Reset();
    SetScreenFormat(format);
    WholeRace whole;
    whole.rules.introType = "rolling_aerialSlowMo";
    whole.Load();
    whole.race->StartRace();
    world::Play(.5);
    return whole.race->Camera()->Camera()->fieldOfView;
  };
  EXPECT_GT(fieldOfView(ScreenFormat::Portrait), fieldOfView(ScreenFormat::Landscape) + 10);
}

TEST(RollingStarts, TheLastCutShowsThePlayerFromTheFirstFrame) {
  WholeRace whole;
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  const Camera& camera = *whole.race->Camera()->Camera();
  constexpr float maxPlayerFieldOfView = 36;  // degrees; shots of rivals have a wider one
  int frames = 0;                             // number of frames that show the player's car
  while (whole.race->EngineState() == rollingStart) {
    if (camera.fieldOfView <= maxPlayerFieldOfView) {
      const Transform& eye = *camera.object->Transform();
      ASSERT_LT(Angle(eye.Forward(), GameEngine::CarPosition() - eye.Position()), 5) << frames;
      ++frames;
    }
    world::Frames(1, 1 / 60.);
  }
  EXPECT_GT(frames, 30);
}

// Returns the duration of the intro in s, if the player taps the screen at tapTime. The intro only shows the player's car, which
// takes 1.5 s without a tap.
static float TimeUntilRaceRuns(float tapTime) {
  WholeRace whole({.rivals = 0});
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  float time = 0;
  const auto play = [&](float end) {
    for (; time < end && whole.race->EngineState() == rollingStart; time += 1 / 60.f) world::Frames(1, 1 / 60.);
  };
  play(tapTime);
  Input::TouchDown(1, {300, 100});
  play(10);
  Input::TouchUp(1);
  return time;
}

TEST(RollingStarts, EndAfterATap) { EXPECT_NEAR(TimeUntilRaceRuns(/*tapTime=*/.9f), .9f, .1f); }

// An early tap may still be meant for the menu, so it doesn't skip the intro.
TEST(RollingStarts, IgnoreAnEarlyTap) { EXPECT_NEAR(TimeUntilRaceRuns(/*tapTime=*/.3f), 1.5f, .1f); }
