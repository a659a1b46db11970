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
#include "tests/race/ViewChecks.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {
struct Viewer {
  bool taps = false;  // twice per second; with slow frames the viewer presses Return instead
  double frame;       // s
};
// Returns the time in s until the race runs.
float Watch(WholeRace& whole, const Viewer& viewer) {
  const auto& [taps, frame] = viewer;
  float time = 0;
  const bool hasKeys = frame > .1;
  for (; whole.race->EngineState() != running && time < 60; time += float(frame)) {
    const bool isTapping = taps && std::fmod(time, .5f) < frame;
    if (isTapping && hasKeys) Input::KeyDown(Key::Return);
    else if (isTapping) Input::TouchDown(1, {5, 5});
    else if (hasKeys) Input::KeyUp(Key::Return);
    else Input::TouchUp(1);
    world::Frames(1, frame);
  }
  Input::ReleaseAll();
  return time;
}
}  // namespace

static void ExpectControl(WholeRace& whole) {
  DriftCar& car = whole.Player();
  EXPECT_EQ(car.vehicle->object->Parent(), car.object);
  EXPECT_LT(Magnitude(car.vehicle->object->Transform()->LocalPosition()), .1f);
  // Other levels may begin with a lesson, during which there is no input.
  if (whole.rules.level == "track_LA_FWY_freewayChopperShowdown") {
    EXPECT_TRUE(car.CInput()->IsEnabled());
  }
  EXPECT_FALSE(car.DidCrash);
  world::Play(1);
  EXPECT_GT(car.Handling()->VelocityMagnitude(), 5);
  for (auto& waypoint : whole.race->Level()->object->All<TutorialSteeringWaypoint>(Scope::Descendants, Inactive::Include)) {
    EXPECT_GT(waypoint->object->Transform()->Position().z, PositionOf(car).z) << "the waypoint is behind the car";
    EXPECT_TRUE(car.Handling()->IsTouchingGround()) << "the steering lesson starts in the air";
  }
  EXPECT_EQ(whole.race->EngineState(), running);
}

TEST(OpeningScenes, EndWithThePlayerInControl) {
  for (const char* level :
      {"track_LA_RVR_IND_tutorialChopperAction", "track_LA_FWY_freewayChopperShowdown", "track_LA_IND_quarryChopperFinale"})
    for (bool taps : {false, true})
      for (double frame : {1 / 60., .2}) {
        SCOPED_TRACE(std::string(level) + (taps ? ", tapping" : "") + (frame > .1 ? ", slowly" : ""));
        Reset();
        WholeRace whole({.rivals = 0});
        whole.race->useAIPlayer = false;
        whole.rules.level = level;
        whole.rules.introType = "rolling_aerialSlowMo";
        whole.Load();
        whole.race->StartRace();
        ASSERT_EQ(whole.race->EngineState(), cinematic);
        const float time = Watch(whole, {.taps = taps, .frame = frame});
        EXPECT_LT(time, taps ? 14 : 50);
        ASSERT_EQ(whole.race->EngineState(), running);
        ExpectControl(whole);
        whole.race->Reset();  // driven again, with a shorter cinematic
        ASSERT_NE(whole.race->EngineState(), running);
        EXPECT_LT(Watch(whole, {.taps = taps, .frame = frame}), taps ? 14 : time - 3);
        EXPECT_EQ(whole.race->EngineState(), running);
        EXPECT_EQ(whole.Player().vehicle->object->Parent(), whole.Player().object);
      }
}

TEST(OpeningScenes, AGunshipFliesThroughThePictureAndIsHeardAtOnce) {
  for (const char* level : {"track_LA_FWY_freewayChopperShowdown", "track_LA_IND_quarryChopperFinale"}) {
    SCOPED_TRACE(level);
    Reset();
    KovraAudio::AudioManager::Initialize();
    WholeRace whole({.rivals = 0});
    whole.rules.level = level;
    whole.rules.introType = "rolling_aerialSlowMo";
    whole.Load();
    whole.race->StartRace();
    const auto isHeard = [] { return Data_Audio::sounds().HelicopterLoop()->IsPlaying(); };
    float silent = 0, seen = 0, flown = 0;  // s, s, m
    Vector3 last{0};
    for (; whole.race->EngineState() != running; world::Frames(1, 1 / 60.)) {
      silent += isHeard() ? 0 : 1 / 60.f;
      const Ref<BlackHawkAnimator> gunship = SceneObject::FindInScenes<BlackHawkAnimator>();
      if (!gunship || !gunship->object->IsActive()) continue;
      if (IsInPicture(*Camera::Main(), PositionOf(*gunship))) seen += 1 / 60.f;
      const Vector3 now = PositionOf(*gunship);
      if (last != Vector3Zero) flown += Distance(now, last);
      last = now;
    }
    EXPECT_GT(seen, 3);
    EXPECT_GT(flown, 150);
    EXPECT_LT(silent, .1f);
    world::Frames(3);
    EXPECT_TRUE(isHeard());
  }
}

TEST(OpeningScenes, TheGunshipsEntranceVariesFromRaceToRace) {
  Owned<SceneObject> level = SceneObject::CreateTemplate("level");
  level->Add<LevelController>();
  SceneObject::Create("gunship", level.get())->Add<BlackHawkSpawner>();
  content::AddGunshipEntrance(*level);
  std::string last;
  int times = 0;
  for (const Row<DRace> race : Data_Missions::MissionRaces()) {
    const bool isOfStory = race->id.starts_with("Campaign_") && race->id.find("Filler") == race->id.npos;
    if (!isOfStory || race->level.find("Chopper") == race->level.npos) continue;
    GameEngine::currentRace = race;
    const Ref<SceneObject> copy = level->Copy();
    const std::string film = copy->FindDescendant("Approach")->Get<Animator>()->Controller();
    EXPECT_NE(film, last) << race->id;
    last = film;
    ++times;
    copy->Destroy();
  }
  EXPECT_GT(times, 5);
}

TEST(OpeningScenes, TheRealGunshipAppearsOnlyAfterTheCinematic) {
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_FWY_freewayChopperShowdown";
  whole.rules.introType = "rolling_aerialSlowMo";
  whole.Load();
  whole.race->StartRace();
  world::Frames(1, 1 / 60.);
  const auto gunships = [] { return SceneObject::AllInScenes<BlackHawk>().size(); };
  for (int frame = 1; whole.race->EngineState() == cinematic; ++frame) {
    ASSERT_GT(Distance(Camera::Main()->object->Transform()->Position(), PositionOf(whole.Player())), 12) << frame;
    ASSERT_EQ(gunships(), 0u) << frame;  // the cinematic shows a double
    world::Frames(1, 1 / 60.);
  }
  EXPECT_EQ(gunships(), 1u);
}

TEST(OpeningFilms, LetTheCarPassTheCamera) {
  constexpr uint32_t films = 5;  // selected by the race's id
  for (uint32_t film = 0; film < films; ++film) {
    SCOPED_TRACE(film);
    Reset();
    WholeRace whole({.rivals = 0});
    while (TextHash(whole.rules.id) % films != film) whole.rules.id += "x";
    whole.rules.introType = "rolling_random";
    whole.rules.level = "track_LA_QRY_RVR_redRiver";
    whole.Load();
    whole.race->StartRace();
    float nearest = Infinity;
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
    ASSERT_TRUE(whole.Start());
    float inOne = 0;  // s
    for (int i = 0; i < 600 && whole.race->EngineState() != running; ++i) {
      world::Frames(1, 1 / 60.);
      if (IsViewInAnotherCar()) inOne += 1 / 60.f;
    }
    EXPECT_LT(inOne, .05f);
    EXPECT_EQ(whole.race->EngineState(), running);
  }
}

// The car's progress advances this cinematic, and the chase camera takes over smoothly.
TEST(OpeningFilms, FollowTheCarsProgressAndEndWithoutAJump) {
  for (bool isHeldUp : {false, true}) {
    SCOPED_TRACE(isHeldUp ? "held up" : "free");
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.id = "Campaign_Chapter01_Mission02";  // the id selects the cinematic
    whole.rules.introType = "rolling_random";
    whole.Load();
    whole.race->StartRace();
    ASSERT_EQ(whole.race->EngineState(), rollingStart);
    if (isHeldUp) whole.Player().Handling()->carRB->SetKinematic(true);
    const Ref<Transform> eye = whole.race->Camera()->Camera()->object->Transform(), car = whole.Player().object->Transform();
    std::vector<Vector3> views;  // from the camera to the car
    int frames = 0, afterwards = 0;
    for (; frames < 150 && afterwards < 4; ++frames) {
      world::Frames(1, .1);
      views.push_back(car->Position() - eye->Position());
      if (whole.race->EngineState() == running) ++afterwards;
    }
    ASSERT_EQ(afterwards, 4);
    if (isHeldUp) continue;
    EXPECT_GT(frames, 25);
    for (size_t i = views.size() - 8; i < views.size(); ++i) EXPECT_LT(Distance(views[i], views[i - 1]), 2.5f) << i;
    whole.race->Reset();  // again, and skipped by taps
    ASSERT_TRUE(whole.PlayUntil(rollingStart, 5));
    EXPECT_LT(Watch(whole, {.taps = true, .frame = .05}), 1.5f);
    EXPECT_EQ(Clock::scale, 1);
  }
}

TEST(OpeningFilms, NoCarHidesTheBoss) {
  for (const char* id : {"Campaign_Chapter02_Mission07", "Campaign_Chapter10_Mission05"}) {
    SCOPED_TRACE(id);
    Reset();
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.Start());
    constexpr int ofBoss = 200;  // frames; the player is shown afterwards
    int hidden = 0;
    for (int i = 0; i < ofBoss; ++i) {
      world::Frames(1, 1 / 60.);
      const Ref<DriftCar> boss = whole.race->CarManager()->GetRivalCarsNonAlloc().back();
      const Vector3 eye = PositionOf(*whole.race->Camera()->Camera()),
                    cab = boss->object->Transform()->TransformPoint({0, 1.9f, 2});
      const RaycastHit first = Physics::Linecast(eye, cab, LayerMasks::Vehicle | LayerMasks::EngineRivalCar, Triggers::Ignore);
      if (first && first.collider->object->Get<DriftCar>(Scope::Ancestors) != boss) ++hidden;
    }
    EXPECT_LT(hidden, 10);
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
    const Vector3 car = PositionOf(whole.Player()), beside = car + camera.object->Transform()->Right() * 2.f;
    sizes.push_back(camera.WorldToViewport(beside).x - camera.WorldToViewport(car).x);
  }
  constexpr int lastShot = 85;  // frames
  ASSERT_GT(int(sizes.size()), lastShot);
  EXPECT_GT(*std::min_element(sizes.end() - lastShot, sizes.end()), .05f);
}

TEST(OpeningScenes, TheFirstOneBeginsWithExplosionsBelowTheSuspendedCar) {
  SheetRace whole(SheetRace::Named("Training_L2Drive"));
  ASSERT_TRUE(whole.Start());
  const Ref<SceneObject> hook = whole.race->Level()->object->FindDescendant("Hook");
  const float top = hook->Transform()->TransformPoint(hook->FindDescendant("cables")->Get<MeshRenderer>()->mesh->bounds.Max()).y;
  EXPECT_NEAR(top, hook->Parent()->Transform()->Position().y, 1.5f) << "the cable doesn't reach the helicopter";
  int maxCount = 0;  // at the same time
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
    ASSERT_TRUE(whole.Start());
    world::Frames(tap, 1 / 60.);
    Input::TouchDown(1, {5, 5});
    world::Frames(2, 1 / 60.);
    Input::TouchUp(1);
    world::Frames(60, 1 / 60.);
    ASSERT_EQ(whole.race->EngineState(), cinematic);
    for (const Ref<ParticleSystem>& dust : SceneObject::AllInScenes<ParticleSystem>())
      if (dust->object->name == "downwash") {
        EXPECT_FALSE(dust->IsPlaying());
      }
  }
}
