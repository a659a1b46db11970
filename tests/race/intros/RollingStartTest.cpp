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

static const Camera& CameraOf(const WholeRace& whole) { return *whole.race->Camera()->Camera(); }

// Plays the intro until its end, or for this many s. Returns how long it took, in s.
static float PlayRollingStart(
    const WholeRace& whole, float limit, const std::function<void()>& checkFrame = [] {}) {
  float time = 0;
  for (; whole.race->EngineState() == rollingStart && time < limit; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    checkFrame();
  }
  return time;
}

// ---- rules for all kinds of rolling starts

namespace {
struct RollingStart : testing::TestWithParam<const char*> {
  static constexpr float maxDuration = 8;  // s

  WholeRace whole;

  RollingStart() {
    whole.rules.introType = GetParam();
    whole.Load();
  }
  const auto& Rivals() const { return whole.race->CarManager()->GetRivalCarsNonAlloc(); }
};
}  // namespace

// Returns whether the car is within the picture, and near enough to be recognised.
static bool IsLargeEnough(const Camera& camera, const DriftCar& car) {
  constexpr float maxPictureHeight = 40;  // m that the picture may show from top to bottom, at the car's distance
  const float distance = camera.WorldToViewport(PositionOf(car)).z;
  const float pictureHeight = 2 * distance * std::tan(camera.fieldOfView * Deg2Rad / 2);
  return IsInPicture(camera, PositionOf(car)) && pictureHeight < maxPictureHeight;
}

TEST_P(RollingStart, FilmsTheCars) {
  whole.race->StartRace();
  const auto isVisible = [&](const Ref<DriftCar>& car) { return IsLargeEnough(CameraOf(whole), *car); };
  int emptyFrames = 0;
  PlayRollingStart(whole, maxDuration, [&] {
    if (std::ranges::none_of(whole.race->CarManager()->GetAllCarsNonAlloc(), isVisible)) ++emptyFrames;
    EXPECT_TRUE(IsFinite(PositionOf(CameraOf(whole)))) << "the camera has no valid position";
  });
  EXPECT_LT(emptyFrames, 90) << "no car is seen for more than 1.5 s";
}

TEST_P(RollingStart, HasSharperShadowsSinceTheCameraIsCloseToTheCars) {
  const float shadowDistance = Quality().shadowDistance;
  whole.race->StartRace();
  EXPECT_LT(Quality().shadowDistance, shadowDistance);
  ASSERT_TRUE(whole.PlayUntil(running, maxDuration));
  EXPECT_EQ(Quality().shadowDistance, shadowDistance);
}

TEST_P(RollingStart, LeadsIntoTheRaceAtFullSpeed) {
  constexpr float minRollingSpeed = 35;                     // m/s, during the intro
  constexpr float minPlayerSpeed = 20, minRivalSpeed = 15;  // m/s, at its end
  whole.race->StartRace();
  const Vector3 start = GameEngine::CarPosition();
  for (auto& rival : Rivals()) EXPECT_GT(rival->Handling()->velocity().z, minRollingSpeed);

  ASSERT_TRUE(whole.PlayUntil(running, maxDuration));
  EXPECT_GT(Distance(GameEngine::CarPosition(), start), 50);
  EXPECT_GT(whole.Player().Handling()->VelocityMagnitude(), minPlayerSpeed);
  for (auto& rival : Rivals()) EXPECT_GT(rival->Handling()->VelocityMagnitude(), minRivalSpeed);
}

TEST_P(RollingStart, HandsOverToTheRace) {
  whole.race->StartRace();
  const float duration =
      PlayRollingStart(whole, maxDuration, [&] { EXPECT_LT(whole.race->TimeElapsed(), .02f) << "the race's clock runs already"; });
  EXPECT_GT(duration, 2);
  ASSERT_EQ(whole.race->EngineState(), running);
  world::Play(2);  // until the camera has returned
  EXPECT_FALSE(whole.race->CurrentScriptedSequence()) << "the camera isn't behind the car again";
  EXPECT_FLOAT_EQ(Clock::scale, 1);
}

INSTANTIATE_TEST_SUITE_P(OfEachKind, RollingStart,
    testing::Values(
        "rolling_frontOnPassThrough", "rolling_aerialSlowMo", "rolling_cameraCuts", "rolling_overShoulder", "rolling_random"));

// ---- single kinds

TEST(RollingStarts, PortraitFormatHasAWiderFieldOfView) {
  const auto fieldOfView = [](ScreenFormat format) {
    Reset();
    SetScreenFormat(format);
    WholeRace whole;
    whole.rules.introType = "rolling_aerialSlowMo";
    whole.Load();
    whole.race->StartRace();
    world::Play(.5);
    return CameraOf(whole).fieldOfView;
  };
  EXPECT_GT(fieldOfView(ScreenFormat::Portrait), fieldOfView(ScreenFormat::Landscape) + 10);
}

TEST(RollingStarts, TheLastCutShowsThePlayerFromTheFirstFrame) {
  constexpr float maxPlayerFieldOfView = 36;  // degrees; shots of rivals have a wider one
  WholeRace whole;
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  int playerFrames = 0;
  PlayRollingStart(whole, /*limit=*/15, [&] {
    const bool isPlayerFilmed = whole.race->EngineState() == rollingStart && CameraOf(whole).fieldOfView <= maxPlayerFieldOfView;
    if (!isPlayerFilmed) return;
    const Transform& eye = *CameraOf(whole).object->Transform();
    EXPECT_LT(Angle(eye.Forward(), GameEngine::CarPosition() - eye.Position()), 5) << "in frame " << playerFrames;
    ++playerFrames;
  });
  EXPECT_GT(playerFrames, 30);
}

// Returns how long an intro takes, in s, if the player taps the screen after tapTime. The intro only shows the player's car.
static float DurationWithTapAfter(float tapTime) {
  WholeRace whole({.rivals = 0});
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  const float timeBeforeTap = PlayRollingStart(whole, tapTime);
  Input::TouchDown(1, {300, 100});
  const float timeAfterTap = PlayRollingStart(whole, /*limit=*/10);
  Input::TouchUp(1);
  return timeBeforeTap + timeAfterTap;
}

TEST(RollingStarts, EndAfterATap) { EXPECT_NEAR(DurationWithTapAfter(.9f), .9f, .1f); }

// An early tap may still be meant for the menu, so it doesn't skip the intro.
TEST(RollingStarts, IgnoreAnEarlyTap) {
  constexpr float fullDuration = 1.5f;  // s
  EXPECT_NEAR(DurationWithTapAfter(.3f), fullDuration, .1f);
}
