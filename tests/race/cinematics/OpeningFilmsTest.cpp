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

// Plays the film before the race, and calls a function after each frame. Returns false if the race hasn't begun after maxTime (s).
static bool WatchFilm(const WholeRace& whole, float maxTime, const std::function<void()>& afterFrame) {
  for (float time = 0; time < maxTime && whole.race->EngineState() != running; time += float(displayFrame)) {
    PlayDisplayFrame();
    afterFrame();
  }
  return whole.race->EngineState() == running;
}

static Vector3 CameraPosition(const WholeRace& whole) { return PositionOf(*whole.race->Camera()->Camera()); }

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
    EXPECT_TRUE(WatchFilm(whole, 20, [&] {
      const Vector3 middleOfCar = GameEngine::CarPosition() + Vector3Up * .7f;
      nearest = std::min(nearest, Distance(CameraPosition(whole), middleOfCar));
    }));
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
    EXPECT_TRUE(WatchFilm(whole, 10, [&] {
      if (IsCameraInMovingObject()) timeInTarget += float(displayFrame);
    }));
    EXPECT_LT(timeInTarget, .05f);
  }
}

TEST(OpeningFilms, KeepTheCarInSightAsItDrivesOff) {
  WholeRace whole({.rivals = 2});
  whole.rules.introType = "rolling_cameraCuts";
  whole.Load();
  whole.race->StartRace();
  std::vector<float> sizes;  // shares of the picture's width
  EXPECT_TRUE(WatchFilm(whole, 15,
      [&] { sizes.push_back(WidthInPicture(*whole.race->Camera()->Camera(), PositionOf(whole.Player()), /*width=*/2)); }));
  constexpr int lastShot = 85;  // frames; a little less than the 1.5 s of this shot
  ASSERT_GT(int(sizes.size()), lastShot);
  EXPECT_GT(*std::min_element(sizes.end() - lastShot, sizes.end()), .05f);
}

// Returns whether another car hides the boss, the rival that was created last.
static bool IsBossHidden(const WholeRace& whole) {
  const Ref<DriftCar> boss = whole.race->CarManager()->GetRivalCarsNonAlloc().back();
  const Vector3 cab = boss->object->Transform()->TransformPoint({0, 1.9f, 2});  // of the boss's truck
  const RaycastHit first =
      Physics::Linecast(CameraPosition(whole), cab, LayerMasks::Vehicle | LayerMasks::EngineRivalCar, Triggers::Ignore);
  return first && first.collider->object->Get<DriftCar>(Scope::Ancestors) != boss;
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
      if (IsBossHidden(whole)) ++hiddenFrames;
    }
    EXPECT_LT(hiddenFrames, 10);
  }
}

// ---- a film that advances with the car's progress

namespace {
struct ProgressFilm : WholeRace {
  ProgressFilm() : WholeRace({.rivals = 0}) {
    rules.id = "Campaign_Chapter01_Mission02";  // the id selects the film
    rules.introType = "rolling_random";
    Load();
    race->StartRace();
    EXPECT_EQ(race->EngineState(), rollingStart);
  }
  // Plays a tenth of a second, and returns the vector from the camera to the car.
  Vector3 NextView() const {
    world::Frames(1, /*frameTime=*/.1);
    return PositionOf(Player()) - CameraPosition(*this);
  }
  // Plays the film, expects that the race then begins, and returns the views.
  std::vector<Vector3> Watch() const {
    constexpr int maxFrames = 150;  // 15 s
    std::vector<Vector3> views;
    for (int frames = 0; frames < maxFrames && race->EngineState() != running; ++frames) views.push_back(NextView());
    EXPECT_EQ(race->EngineState(), running);
    return views;
  }
};
}  // namespace

TEST(OpeningFilms, EndWithoutAJump) {
  constexpr int framesOfFilm = 5, framesOfRace = 3;  // numbers of checked frames: the last of the film, the first of the race
  const ProgressFilm film;
  std::vector<Vector3> views = film.Watch();
  ASSERT_GT(views.size(), 20u) << "the film ends too early";
  for (int i = 0; i < framesOfRace; ++i) views.push_back(film.NextView());
  for (size_t i = views.size() - framesOfFilm - framesOfRace; i < views.size(); ++i)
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
