// The films at the start of a race, during which the cars drive already.
#include "core/Layers.h"
#include "core/TextHash.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"
#include "tests/race/cinematics/Viewer.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

static constexpr int framesPerSecond = 60;  // frame rate of PlayDisplayFrame

TEST(OpeningFilms, LetTheCarPassTheCamera) {
  constexpr uint32_t films = 5;  // ways to begin a race with "rolling_random"; the hash of the race's id selects one
  for (uint32_t film = 0; film < films; ++film) {
    SCOPED_TRACE(film);
    engine::Reset();  // ends the previous race
    WholeRace whole({.rivals = 0});
    while (TextHash(whole.rules.id) % films != film) whole.rules.id += "x";
    whole.rules.introType = "rolling_random";
    whole.rules.level = "track_LA_QRY_RVR_redRiver";
    whole.Load();
    whole.race->StartRace();
    float nearest = Infinity;  // smallest distance in m between the camera and the middle of the car
    for (int i = 0; i < 20 * framesPerSecond && whole.race->EngineState() == rollingStart; ++i) {
      PlayDisplayFrame();
      const Vector3 eye = whole.race->Camera()->Camera()->object->Transform()->Position();
      nearest = std::min(nearest, Distance(eye, GameEngine::CarPosition() + Vector3Up * .7f));
    }
    EXPECT_GT(nearest, 2) << "the camera is inside the car";
  }
}

TEST(OpeningFilms, StayClearOfTargetsThatStartAhead) {
  for (const char* id : {"Campaign_Chapter01_Mission02", "Campaign_Chapter07_Mission02", "Campaign_Chapter09_Mission04"}) {
    SCOPED_TRACE(id);
    engine::Reset();
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.StartWithIntro());
    float timeInTarget = 0;  // s
    for (int i = 0; i < 10 * framesPerSecond && whole.race->EngineState() != running; ++i) {
      PlayDisplayFrame();
      if (IsCameraInMovingObject()) timeInTarget += float(displayFrame);
    }
    EXPECT_LT(timeInTarget, .05f);
    EXPECT_EQ(whole.race->EngineState(), running);
  }
}

namespace {
// A race whose opening cinematic follows the car's progress.
struct ProgressFilm : WholeRace {
  static constexpr int framesAfterwards = 4;
  ProgressFilm() : WholeRace({.rivals = 0}) {
    rules.id = "Campaign_Chapter01_Mission02";  // the id selects the cinematic
    rules.introType = "rolling_random";
    Load();
    race->StartRace();
    EXPECT_EQ(race->EngineState(), rollingStart);
  }
  // Expects that the race begins. Returns the vector from the camera to the car in each frame of the film, and in the first
  // framesAfterwards of the race.
  std::vector<Vector3> Watch() const {
    constexpr int maxFrames = 150;  // 15 s
    std::vector<Vector3> views;
    for (int frames = 0; frames < maxFrames && race->EngineState() != running; ++frames) views.push_back(NextView());
    EXPECT_EQ(race->EngineState(), running);
    for (int i = 1; i < framesAfterwards; ++i) views.push_back(NextView());
    return views;
  }

 private:
  Vector3 NextView() const {
    world::Frames(1, /*frameTime=*/.1);
    return PositionOf(Player()) - PositionOf(*race->Camera()->Camera());
  }
};
}  // namespace

TEST(OpeningFilms, EndWithoutAJump) {
  const ProgressFilm film;
  const std::vector<Vector3> views = film.Watch();
  ASSERT_GT(views.size(), 25u);
  const size_t lastFramesOfFilm = views.size() - 2 * film.framesAfterwards;
  for (size_t i = lastFramesOfFilm; i < views.size(); ++i)
    EXPECT_LT(Distance(views[i], views[i - 1]), 2.5f) << "the camera jumps in frame " << i;
}

TEST(OpeningFilms, EndEvenIfTheCarIsHeldUp) {
  const ProgressFilm film;
  film.Player().Handling()->carRB->SetKinematic(true);
  film.Watch();  // expects that the race begins
}

TEST(OpeningFilms, CanBeSkippedWhenTheRaceIsDrivenAgain) {
  const ProgressFilm film;
  film.Watch();
  film.race->Reset();
  ASSERT_TRUE(film.PlayUntil(rollingStart, 5));
  const Viewer viewer{.skipping = Skipping::ByTouch, .frameTime = .05};
  EXPECT_LT(viewer.WatchOpening(film), 1.5f);
  EXPECT_EQ(Clock::scale, 1);
}

TEST(OpeningFilms, ShowTheBossWithoutOtherCarsInFront) {
  for (const char* id : {"Campaign_Chapter02_Mission07", "Campaign_Chapter10_Mission05"}) {
    SCOPED_TRACE(id);
    engine::Reset();
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.StartWithIntro());
    constexpr int framesOfBoss = 200;  // the player is shown afterwards
    int hiddenFrames = 0;
    for (int i = 0; i < framesOfBoss; ++i) {
      PlayDisplayFrame();
      const Ref<DriftCar> boss = whole.race->CarManager()->GetRivalCarsNonAlloc().back();  // the boss is created last
      const Vector3 eye = PositionOf(*whole.race->Camera()->Camera());
      const Vector3 cab = boss->object->Transform()->TransformPoint({0, 1.9f, 2});  // the cab of the boss's truck
      const RaycastHit first = Physics::Linecast(eye, cab, LayerMasks::Vehicle | LayerMasks::EngineRivalCar, Triggers::Ignore);
      if (first && first.collider->object->Get<DriftCar>(Scope::Ancestors) != boss) ++hiddenFrames;
    }
    EXPECT_LT(hiddenFrames, 10);
  }
}

TEST(OpeningFilms, KeepTheCarInSightAsItDrivesOff) {
  WholeRace whole({.rivals = 2});
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  std::vector<float> sizes;  // shares of the picture's width
  while (whole.race->EngineState() != running && sizes.size() < 15 * framesPerSecond) {
    PlayDisplayFrame();
    const Camera& camera = *whole.race->Camera()->Camera();
    sizes.push_back(WidthInPicture(camera, PositionOf(whole.Player()), /*width=*/2));
  }
  constexpr int lastShot = 85;  // frames; a little less than the 1.5 s of this shot
  ASSERT_GT(int(sizes.size()), lastShot);
  EXPECT_GT(*std::min_element(sizes.end() - lastShot, sizes.end()), .05f);
}
