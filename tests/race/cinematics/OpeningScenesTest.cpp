// The cinematics before a race lead into it, with and without taps, even on slow devices. They are shorter when the race is driven
// again.
#include "content/race/OpeningScenes.h"
#include "core/Layers.h"
#include "core/TextHash.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {
enum class Skipping { Never, ByTouch, ByKey };

// Somebody who watches the cinematic, and may try to skip it twice per second.
struct Viewer {
  Skipping skipping;
  double frameTime;  // s
};

struct LevelWithOpening {
  const char* name;
  bool hasLesson;  // whether the level may begin with a lesson, during which there is no input
};
}  // namespace

static void SetPressed(Skipping skipping, bool isPressed) {
  if (skipping == Skipping::ByTouch && isPressed) Input::TouchDown(1, {5, 5});
  else if (skipping == Skipping::ByTouch) Input::TouchUp(1);
  else if (skipping == Skipping::ByKey && isPressed) Input::KeyDown(Key::Return);
  else if (skipping == Skipping::ByKey) Input::KeyUp(Key::Return);
}

// Returns the time in s until the race runs.
static float WatchOpening(const WholeRace& whole, const Viewer& viewer) {
  constexpr float maxTime = 60, pressInterval = .5f;  // s
  float time = 0;
  for (; whole.race->EngineState() != running && time < maxTime; time += float(viewer.frameTime)) {
    SetPressed(viewer.skipping, std::fmod(time, pressInterval) < viewer.frameTime);
    world::Frames(1, viewer.frameTime);
  }
  Input::ReleaseAll();
  return time;
}

static void StartWithOpening(WholeRace& whole, const char* level) {
  whole.rules.level = level;
  whole.rules.introType = "rolling_aerialSlowMo";
  whole.Load();
  whole.race->StartRace();
  ASSERT_EQ(whole.race->EngineState(), cinematic);
}

static void ExpectCarIsWhole(DriftCar& car) {
  EXPECT_EQ(car.vehicle->object->Parent(), car.object);
  EXPECT_LT(Magnitude(car.vehicle->object->Transform()->LocalPosition()), .1f);
}
static void ExpectControl(const WholeRace& whole, bool hasLesson) {
  DriftCar& car = whole.Player();
  ExpectCarIsWhole(car);
  EXPECT_TRUE(car.CInput()->IsEnabled() || hasLesson);
  EXPECT_FALSE(car.DidCrash);
  world::Play(1);
  EXPECT_GT(car.Handling()->VelocityMagnitude(), 5);
  for (auto& waypoint : whole.race->Level()->object->All<TutorialSteeringWaypoint>(Scope::Descendants, Inactive::Include)) {
    EXPECT_GT(waypoint->object->Transform()->Position().z, PositionOf(car).z) << "the waypoint is behind the car";
    EXPECT_TRUE(car.Handling()->IsTouchingGround()) << "the steering lesson starts in the air";
  }
  EXPECT_EQ(whole.race->EngineState(), running);
}

struct OpeningScene : testing::TestWithParam<std::tuple<LevelWithOpening, Viewer>> {};

TEST_P(OpeningScene, EndsWithThePlayerInControl) {
  const auto& [level, viewer] = GetParam();
  constexpr float maxTime = 50, maxTimeIfSkipped = 14;  // s
  const bool isSkipped = viewer.skipping != Skipping::Never;
  WholeRace whole({.rivals = 0});
  whole.race->useAIPlayer = false;
  StartWithOpening(whole, level.name);
  const float time = WatchOpening(whole, viewer);
  EXPECT_LT(time, isSkipped ? maxTimeIfSkipped : maxTime);
  ASSERT_EQ(whole.race->EngineState(), running);
  ExpectControl(whole, level.hasLesson);

  whole.race->Reset();  // driven again, with a shorter cinematic
  ASSERT_NE(whole.race->EngineState(), running);
  EXPECT_LT(WatchOpening(whole, viewer), isSkipped ? maxTimeIfSkipped : time - 3);
  EXPECT_EQ(whole.race->EngineState(), running);
  ExpectCarIsWhole(whole.Player());
}

static constexpr double slowFrame = .2;  // s
INSTANTIATE_TEST_SUITE_P(OfEachLevel, OpeningScene,
    testing::Combine(testing::Values(LevelWithOpening{"track_LA_RVR_IND_tutorialChopperAction", true},
                         LevelWithOpening{"track_LA_FWY_freewayChopperShowdown", false},
                         LevelWithOpening{"track_LA_IND_quarryChopperFinale", true}),
        testing::Values(Viewer{Skipping::Never, 1 / 60.}, Viewer{Skipping::Never, slowFrame}, Viewer{Skipping::ByTouch, 1 / 60.},
            Viewer{Skipping::ByKey, slowFrame})));

TEST(OpeningScenes, AGunshipFliesThroughThePictureAndIsHeardAtOnce) {
  for (const char* level : {"track_LA_FWY_freewayChopperShowdown", "track_LA_IND_quarryChopperFinale"}) {
    SCOPED_TRACE(level);
    Reset();
    KovraAudio::AudioManager::Initialize();
    WholeRace whole({.rivals = 0});
    StartWithOpening(whole, level);
    const auto isHeard = [] { return Data_Audio::sounds().HelicopterLoop()->IsPlaying(); };
    float silentTime = 0;   // s
    float visibleTime = 0;  // s
    float distance = 0;     // m flown
    std::optional<Vector3> lastPosition;
    const auto hasEnded = [&] {
      if (!isHeard()) silentTime += 1 / 60.f;
      const Ref<BlackHawkAnimator> gunship = SceneObject::FindInScenes<BlackHawkAnimator>();
      if (gunship && gunship->object->IsActive()) {
        const Vector3 position = PositionOf(*gunship);
        if (IsInPicture(*Camera::Main(), position)) visibleTime += 1 / 60.f;
        if (lastPosition) distance += Distance(position, *lastPosition);
        lastPosition = position;
      }
      return whole.race->EngineState() == running;
    };
    ASSERT_TRUE(whole.PlayUntil(hasEnded, 60));
    EXPECT_GT(visibleTime, 3);
    EXPECT_GT(distance, 150);
    EXPECT_LT(silentTime, .1f);
    world::Frames(3);
    EXPECT_TRUE(isHeard());
  }
}

static bool IsStoryRaceWithGunship(const DRace& race) {
  const bool isOfStory = race.id.starts_with("Campaign_") && race.id.find("Filler") == race.id.npos;
  return isOfStory && race.level.find("Chopper") != race.level.npos;
}

// The race's id selects the entrance.
TEST(OpeningScenes, TheGunshipsEntranceVariesFromRaceToRace) {
  Owned<SceneObject> level = SceneObject::CreateTemplate("level");
  level->Add<LevelController>();
  SceneObject::Create("gunship", level.get())->Add<BlackHawkSpawner>();
  content::AddGunshipEntrance(*level);
  std::string last;
  int races = 0;
  for (const Row<DRace> race : Data_Missions::MissionRaces()) {
    if (!IsStoryRaceWithGunship(*race)) continue;
    GameEngine::currentRace = race;
    const Ref<SceneObject> copy = level->Copy();
    const std::string film = copy->FindDescendant("Approach")->Get<Animator>()->Controller();
    EXPECT_NE(film, last) << race->id;
    last = film;
    ++races;
    copy->Destroy();
  }
  EXPECT_GT(races, 5);
}

TEST(OpeningScenes, TheRealGunshipAppearsOnlyAfterTheCinematic) {
  constexpr float minDistance = 12;  // minimum distance in m from the player's car, since the chase camera isn't used yet
  WholeRace whole({.rivals = 0});
  StartWithOpening(whole, "track_LA_FWY_freewayChopperShowdown");
  world::Frames(1, 1 / 60.);
  const auto gunships = [] { return SceneObject::AllInScenes<BlackHawk>().size(); };
  for (int frame = 1; whole.race->EngineState() == cinematic; ++frame) {
    ASSERT_GT(Distance(Camera::Main()->object->Transform()->Position(), PositionOf(whole.Player())), minDistance) << frame;
    ASSERT_EQ(gunships(), 0u) << frame;  // the cinematic shows a double
    world::Frames(1, 1 / 60.);
  }
  EXPECT_EQ(gunships(), 1u);
}

TEST(OpeningFilms, LetTheCarPassTheCamera) {
  constexpr uint32_t films = 5;
  for (uint32_t film = 0; film < films; ++film) {
    SCOPED_TRACE(film);
    Reset();
    WholeRace whole({.rivals = 0});
    while (TextHash(whole.rules.id) % films != film) whole.rules.id += "x";  // the game selects the film by this hash
    whole.rules.introType = "rolling_random";
    whole.rules.level = "track_LA_QRY_RVR_redRiver";
    whole.Load();
    whole.race->StartRace();
    float nearest = Infinity;  // smallest distance in m between the camera and the middle of the car
    for (int i = 0; i < 1200 && whole.race->EngineState() == rollingStart; ++i) {
      world::Frames(1, 1 / 60.);
      const Vector3 eye = whole.race->Camera()->Camera()->object->Transform()->Position();
      nearest = std::min(nearest, Distance(eye, GameEngine::CarPosition() + Vector3Up * .7f));
    }
    EXPECT_GT(nearest, 2);
  }
}

TEST(OpeningFilms, StayClearOfTargetsThatStartAhead) {
  for (const char* id : {"Campaign_Chapter01_Mission02", "Campaign_Chapter07_Mission02", "Campaign_Chapter09_Mission04"}) {
    SCOPED_TRACE(id);
    Reset();
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.StartWithIntro());
    float timeInTarget = 0;  // s
    for (int i = 0; i < 600 && whole.race->EngineState() != running; ++i) {
      world::Frames(1, 1 / 60.);
      if (IsViewInAnotherCar()) timeInTarget += 1 / 60.f;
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
  // Returns the vector from the camera to the car in each frame, until the race has run for some frames.
  std::vector<Vector3> Watch() const {
    constexpr int maxFrames = 150;
    std::vector<Vector3> views;
    for (int frames = 0; frames < maxFrames && race->EngineState() != running; ++frames) views.push_back(NextView());
    EXPECT_EQ(race->EngineState(), running);
    for (int i = 1; i < framesAfterwards; ++i) views.push_back(NextView());
    return views;
  }

 private:
  Vector3 NextView() const {
    world::Frames(1, .1);
    return PositionOf(Player()) - PositionOf(*race->Camera()->Camera());
  }
};
}  // namespace

TEST(OpeningFilms, EndWithoutAJump) {
  const ProgressFilm film;
  const std::vector<Vector3> views = film.Watch();
  ASSERT_GT(views.size(), 25u);
  for (size_t i = views.size() - 2 * film.framesAfterwards; i < views.size(); ++i)
    EXPECT_LT(Distance(views[i], views[i - 1]), 2.5f) << "the camera jumps in frame " << i;
}

TEST(OpeningFilms, EndEvenIfTheCarIsHeldUp) {
  const ProgressFilm film;
  film.Player().Handling()->carRB->SetKinematic(true);
  film.Watch();
}

TEST(OpeningFilms, CanBeSkippedWhenTheRaceIsDrivenAgain) {
  const ProgressFilm film;
  film.Watch();
  film.race->Reset();
  ASSERT_TRUE(film.PlayUntil(rollingStart, 5));
  EXPECT_LT(WatchOpening(film, {Skipping::ByTouch, .05}), 1.5f);
  EXPECT_EQ(Clock::scale, 1);
}

TEST(OpeningFilms, ShowTheBossWithoutOtherCarsInFront) {
  for (const char* id : {"Campaign_Chapter02_Mission07", "Campaign_Chapter10_Mission05"}) {
    SCOPED_TRACE(id);
    Reset();
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.StartWithIntro());
    constexpr int framesOfBoss = 200;  // the player is shown afterwards
    int hiddenFrames = 0;
    for (int i = 0; i < framesOfBoss; ++i) {
      world::Frames(1, 1 / 60.);
      const Ref<DriftCar> boss = whole.race->CarManager()->GetRivalCarsNonAlloc().back();
      const Vector3 eye = PositionOf(*whole.race->Camera()->Camera());
      const Vector3 cab = boss->object->Transform()->TransformPoint({0, 1.9f, 2});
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
  while (whole.race->EngineState() != running && sizes.size() < 900) {
    world::Frames(1, 1 / 60.);
    const Camera& camera = *whole.race->Camera()->Camera();
    sizes.push_back(WidthInPicture(camera, PositionOf(whole.Player()), /*width=*/2));
  }
  constexpr int lastShot = 85;  // frames
  ASSERT_GT(int(sizes.size()), lastShot);
  EXPECT_GT(*std::min_element(sizes.end() - lastShot, sizes.end()), .05f);
}

TEST(OpeningScenes, TheFirstOneBeginsWithExplosionsBelowTheSuspendedCar) {
  SheetRace whole(SheetRace::Named("Training_L2Drive"));
  ASSERT_TRUE(whole.StartWithIntro());
  const Ref<SceneObject> hook = whole.race->Level()->object->FindDescendant("Hook");
  const float top = hook->Transform()->TransformPoint(hook->FindDescendant("cables")->Get<MeshRenderer>()->mesh->bounds.Max()).y;
  EXPECT_NEAR(top, hook->Parent()->Transform()->Position().y, 1.5f) << "the cable doesn't reach the helicopter";
  int maxCount = 0;  // largest number of effects at the same time
  for (int frame = 0; frame < 130; ++frame) {
    world::Frames(1, 1 / 60.);
    maxCount = std::max(maxCount, EffectsManager::Instance()->HowManyActive());
  }
  EXPECT_GE(maxCount, 2);
}

TEST(OpeningScenes, NoDustHidesTheWaitingCarAfterAnEarlyTap) {
  for (int tap : {60, 130, 250}) {  // frames
    SCOPED_TRACE(tap);
    Reset();
    SheetRace whole(SheetRace::Named("Training_L2Drive"));
    ASSERT_TRUE(whole.StartWithIntro());
    world::Frames(tap, 1 / 60.);
    Input::TouchDown(1, {5, 5});
    world::Frames(2, 1 / 60.);
    Input::TouchUp(1);
    world::Frames(60, 1 / 60.);
    ASSERT_EQ(whole.race->EngineState(), cinematic);
    const auto isDust = [](const Ref<ParticleSystem>& effect) { return effect->object->name == "downwash"; };
    const auto effects = SceneObject::AllInScenes<ParticleSystem>(Inactive::Include);
    const auto dust = std::ranges::find_if(effects, isDust);
    ASSERT_TRUE(dust != effects.end()) << "the level has no such effect";
    EXPECT_FALSE((*dust)->IsPlaying());
  }
}
