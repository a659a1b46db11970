// The cutscenes before a race: how they lead into it, and what they show.
#include "content/race/OpeningScenes.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkAnimator.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarInput.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/SheetRace.h"
#include "tests/race/cinematics/Viewer.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

static void StartWithOpening(WholeRace& whole, const char* level) {
  whole.rules.level = level;
  whole.rules.introType = "rolling_aerialSlowMo";
  whole.Load();
  whole.race->StartRace();
  ASSERT_EQ(whole.race->EngineState(), cinematic);
}

// ---- the transition to the race, on fast and slow devices

namespace {
struct LevelWithOpening {
  const char* name;
  bool hasLesson;  // a lesson may follow, which ignores the controls at first
};
constexpr LevelWithOpening levels[] = {
    {"track_LA_RVR_IND_tutorialChopperAction", /*hasLesson=*/true},
    {"track_LA_FWY_freewayChopperShowdown", /*hasLesson=*/false},
    {"track_LA_IND_quarryChopperFinale", /*hasLesson=*/true},
};

constexpr double slowFrame = .2;  // s
constexpr Viewer viewers[] = {
    {Skipping::Never, displayFrame},
    {Skipping::Never, slowFrame},
    {Skipping::ByTouch, displayFrame},
    {Skipping::ByKey, slowFrame},
};

struct OpeningScene : testing::TestWithParam<std::tuple<LevelWithOpening, Viewer>> {};
}  // namespace

// The cutscene moves only the visible part of the car, and must put it back.
static void ExpectCarIsWhole(const DriftCar& car) {
  EXPECT_EQ(car.vehicle->object->Parent(), car.object);
  EXPECT_LT(Magnitude(car.vehicle->object->Transform()->LocalPosition()), .1f);
}

static void ExpectLessonIsAhead(const WholeRace& whole) {
  const DriftCar& car = whole.Player();
  for (auto& waypoint : whole.race->Level()->object->All<TutorialSteeringWaypoint>(Scope::Descendants, Inactive::Include)) {
    EXPECT_GT(PositionOf(*waypoint).z, PositionOf(car).z) << "the waypoint is behind the car";
    EXPECT_TRUE(car.Handling()->IsTouchingGround()) << "the steering lesson starts in the air";
  }
}

TEST_P(OpeningScene, EndsWithThePlayerInControl) {
  const auto& [level, viewer] = GetParam();
  constexpr float maxTime = 50, maxTimeIfSkipped = 14;  // s
  constexpr float minTimeSaved = 3;                     // s; when the race is driven again
  const bool isSkipped = viewer.skipping != Skipping::Never;
  WholeRace whole({.rivals = 0});
  whole.race->useAIPlayer = false;
  StartWithOpening(whole, level.name);
  const float time = viewer.WatchOpening(whole);
  EXPECT_LT(time, isSkipped ? maxTimeIfSkipped : maxTime);
  ASSERT_EQ(whole.race->EngineState(), running);

  const DriftCar& car = whole.Player();
  ExpectCarIsWhole(car);
  EXPECT_TRUE(car.CInput()->IsEnabled() || level.hasLesson);
  EXPECT_FALSE(car.DidCrash);
  world::Play(1);
  EXPECT_GT(car.Handling()->VelocityMagnitude(), 5);
  ExpectLessonIsAhead(whole);
  EXPECT_EQ(whole.race->EngineState(), running);

  whole.race->Reset();  // driven again, with a shorter cinematic
  ASSERT_NE(whole.race->EngineState(), running);
  EXPECT_LT(viewer.WatchOpening(whole), isSkipped ? maxTimeIfSkipped : time - minTimeSaved);
  EXPECT_EQ(whole.race->EngineState(), running);
  ExpectCarIsWhole(whole.Player());
}
INSTANTIATE_TEST_SUITE_P(OfEachLevel, OpeningScene, testing::Combine(testing::ValuesIn(levels), testing::ValuesIn(viewers)));

// ---- the gunship

namespace {
// What the player sees and hears of the gunship. Call Update after each frame.
struct GunshipObserver {
  float visibleTime = 0;  // s
  float silentTime = 0;   // s
  float distance = 0;     // m flown

  void Update() {
    if (!IsHeard()) silentTime += float(displayFrame);
    const Ref<BlackHawkAnimator> gunship = SceneObject::FindInScenes<BlackHawkAnimator>();
    if (!gunship || !gunship->object->IsActive()) return;
    const Vector3 position = PositionOf(*gunship);
    if (IsInPicture(*Camera::Main(), position)) visibleTime += float(displayFrame);
    if (lastPosition) distance += Distance(position, *lastPosition);
    lastPosition = position;
  }
  static bool IsHeard() { return Data_Audio::sounds().HelicopterLoop()->IsPlaying(); }

 private:
  std::optional<Vector3> lastPosition;
};
}  // namespace

TEST(OpeningScenes, AGunshipFliesThroughThePictureAndIsHeardAtOnce) {
  for (const char* level : {"track_LA_FWY_freewayChopperShowdown", "track_LA_IND_quarryChopperFinale"}) {
    SCOPED_TRACE(level);
    engine::Reset();  // ends the previous race
    KovraAudio::AudioManager::Initialize();
    WholeRace whole({.rivals = 0});
    StartWithOpening(whole, level);
    GunshipObserver observer;
    const auto hasEnded = [&] {
      observer.Update();
      return whole.race->EngineState() == running;
    };
    ASSERT_TRUE(whole.PlayUntil(hasEnded, 60));
    EXPECT_GT(observer.visibleTime, 3);
    EXPECT_GT(observer.distance, 150);
    EXPECT_LT(observer.silentTime, .1f);
    world::Frames(3);
    EXPECT_TRUE(observer.IsHeard()) << "the gunship falls silent when the race begins";
  }
}

static bool IsStoryRaceWithGunship(const DRace& race) {
  const bool isOfStory = race.id.starts_with("Campaign_") && race.id.find("Filler") == race.id.npos;
  return isOfStory && race.level.find("Chopper") != race.level.npos;
}

// The race's id selects the entrance, an animation of the object "Approach".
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
    const std::string entrance = copy->FindDescendant("Approach")->Get<Animator>()->Controller();
    EXPECT_NE(entrance, last) << race->id;
    last = entrance;
    ++races;
    copy->Destroy();
  }
  EXPECT_GT(races, 5);
}

TEST(OpeningScenes, TheRealGunshipAppearsOnlyAfterTheCinematic) {
  constexpr float minDistance = 12;  // m from the player's car; the chase camera, which must not be seen yet, is nearer
  WholeRace whole({.rivals = 0});
  StartWithOpening(whole, "track_LA_FWY_freewayChopperShowdown");
  PlayDisplayFrame();
  const auto gunships = [] { return SceneObject::AllInScenes<BlackHawk>().size(); };
  for (int frame = 1; whole.race->EngineState() == cinematic; ++frame) {
    ASSERT_GT(Distance(PositionOf(*Camera::Main()), PositionOf(whole.Player())), minDistance) << frame;
    ASSERT_EQ(gunships(), 0u) << frame;  // the cinematic shows a double
    PlayDisplayFrame();
  }
  EXPECT_EQ(gunships(), 1u);
}

// ---- the first race: a helicopter carries the player's car to the road, past explosions

static constexpr const char* firstRace = "Training_L2Drive";

TEST(OpeningScenes, TheFirstOneBeginsWithExplosionsBelowTheSuspendedCar) {
  SheetRace whole(SheetRace::Named(firstRace));
  ASSERT_TRUE(whole.StartWithIntro());
  constexpr int framesOfExplosions = 130;
  int maxCount = 0;  // largest number of effects at the same time
  for (int frame = 0; frame < framesOfExplosions; ++frame) {
    PlayDisplayFrame();
    maxCount = std::max(maxCount, EffectsManager::Instance()->HowManyActive());
  }
  EXPECT_GE(maxCount, 2);
}

TEST(OpeningScenes, TheCarHangsFromTheHelicopter) {
  SheetRace whole(SheetRace::Named(firstRace));
  ASSERT_TRUE(whole.StartWithIntro());
  const Ref<SceneObject> hook = whole.race->Level()->object->FindDescendant("Hook");
  const Ref<SceneObject> cables = hook->FindDescendant("cables");
  const float top = hook->Transform()->TransformPoint(cables->Get<MeshRenderer>()->mesh->bounds.Max()).y;
  EXPECT_NEAR(top, hook->Parent()->Transform()->Position().y, 1.5f) << "the cable doesn't reach the helicopter";
}

// Returns the dust that the helicopter blows up, or null.
static Ref<ParticleSystem> FindDust() {
  const auto effects = SceneObject::AllInScenes<ParticleSystem>(Inactive::Include);
  const auto dust = std::ranges::find(effects, "downwash", [](const auto& effect) { return effect->object->name; });
  return dust == effects.end() ? nullptr : *dust;
}

TEST(OpeningScenes, NoDustHidesTheWaitingCarAfterAnEarlyTap) {
  for (int framesUntilTap : {60, 130, 250}) {  // the camera changes after 150 frames
    SCOPED_TRACE(framesUntilTap);
    engine::Reset();
    SheetRace whole(SheetRace::Named(firstRace));
    ASSERT_TRUE(whole.StartWithIntro());
    world::Frames(framesUntilTap, displayFrame);
    Input::TouchDown(1, {5, 5});
    world::Frames(2, displayFrame);
    Input::TouchUp(1);
    // Waits for 1 s. The next shot has begun by then, but dust particles of the previous shot would still be visible.
    world::Frames(60, displayFrame);
    ASSERT_EQ(whole.race->EngineState(), cinematic);
    ASSERT_TRUE(FindDust());
    EXPECT_FALSE(FindDust()->IsPlaying());
  }
}
