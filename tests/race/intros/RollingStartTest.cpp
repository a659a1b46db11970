// Races that begin with moving cars.
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/window/Screen.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/intros/RaceIntro.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// True if the car is within the picture, and not too far away to be recognized.
static bool IsLargeEnough(const engine::Camera& camera, const DriftCar& car) {
  constexpr float maxPictureHeight = 40;  // m at the car's distance
  const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(car));
  const float pictureHeight = 2 * viewportPosition.z * std::tan(camera.fieldOfView * Deg2Rad / 2);
  return viewportPosition.z > 0 && std::abs(viewportPosition.x - .5f) < .5f && std::abs(viewportPosition.y - .5f) < .5f &&
      pictureHeight < maxPictureHeight;
}

TEST(RollingStart, EachKindFilmsTheCarsAndLetsThemRace) {
  for (const char* intro :
      {"rolling_frontOnPassThrough", "rolling_aerialSlowMo", "rolling_cameraCuts", "rolling_overShoulder", "rolling_random"}) {
    SCOPED_TRACE(intro);
    Reset();
    WholeRace whole;
    whole.rules.introType = intro;
    whole.Load();
    const float shadows = Quality().shadowDistance;
    whole.race->StartRace();
    EXPECT_EQ(whole.race->EngineState(), rollingStart);
    EXPECT_LT(Quality().shadowDistance, shadows) << "shadows aren't sharper, although the camera is close to the cars";
    const Vector3 start = GameEngine::CarPosition();
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) EXPECT_GT(rival->Handling()->velocity().z, 35);
    float time = 0, emptyTime = 0;  // s; emptyTime: without any car large enough to see
    const auto isVisible = [&](const Ref<DriftCar>& car) { return IsLargeEnough(*whole.race->Camera()->Camera(), *car); };
    for (; whole.race->EngineState() == rollingStart && time < 15; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      if (std::ranges::none_of(whole.race->CarManager()->GetAllCarsNonAlloc(), isVisible)) emptyTime += 1 / 60.f;
      EXPECT_TRUE(IsFinite(whole.race->Camera()->Camera()->object->Transform()->Position()));
      EXPECT_LT(whole.race->TimeElapsed(), .02f);
    }
    ASSERT_EQ(whole.race->EngineState(), running);
    EXPECT_EQ(Quality().shadowDistance, shadows);
    EXPECT_LT(emptyTime, 1.5f);
    EXPECT_GT(time, 2);
    EXPECT_LT(time, 8);
    EXPECT_GT(whole.Player().Handling()->VelocityMagnitude(), 20);
    EXPECT_GT(Distance(GameEngine::CarPosition(), start), 50);
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) EXPECT_GT(rival->Handling()->VelocityMagnitude(), 15);
    world::Play(2);  // the camera is behind the car again, and time runs at normal speed
    EXPECT_FALSE(whole.race->CurrentScriptedSequence());
    EXPECT_FLOAT_EQ(Clock::scale, 1);
  }
}

TEST(RollingStart, PortraitFormatHasAWiderFieldOfView) {
  const auto lens = [](int width, int height) {
    Reset();
    Screen::SetDeviceSize(width, height);
    WholeRace whole;
    whole.rules.introType = "rolling_aerialSlowMo";
    whole.Load();
    whole.race->StartRace();
    world::Play(.5);
    return whole.race->Camera()->Camera()->fieldOfView;
  };
  EXPECT_GT(lens(720, 1280), lens(1280, 720) + 10);
}

TEST(RollingStart, TheLastCutShowsThePlayerFromTheFirstFrame) {
  WholeRace whole;
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  const engine::Camera& camera = *whole.race->Camera()->Camera();
  int frames = 0;
  for (; whole.race->EngineState() == rollingStart; world::Frames(1, 1 / 60.)) {
    if (camera.fieldOfView > 36) continue;  // a rival's shot
    const Transform& eye = *camera.object->Transform();
    ASSERT_LT(Angle(eye.Forward(), GameEngine::CarPosition() - eye.Position()), 5) << frames;
    ++frames;
  }
  EXPECT_GT(frames, 30);
}

// A tap ends the intro early, unless it may still belong to the menu. Times in s.
TEST(RollingStart, IsShorterWithoutRivalsOrAfterATap) {
  for (const auto& [tapped, end] : {std::pair(.3f, 1.5f), {.9f, .9f}}) {
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.introType = "rolling_cameraCuts";
    whole.Load();
    whole.race->StartRace();
    float time = 0;
    while (whole.race->EngineState() == rollingStart) {
      if (time < tapped && time + 1 / 60.f >= tapped) Input::TouchDown(1, {300, 100});
      time += 1 / 60.f;
      world::Frames(1, 1 / 60.);
    }
    Input::TouchUp(1);
    EXPECT_NEAR(time, end, .1f) << tapped;
  }
}
