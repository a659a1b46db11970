// A car that leaves the track is shown from outside, and then respawns on the road.
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/SceneryOutline.h"
#include "tests/race/KillZoneAhead.h"
#include "tests/race/WholeRace.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/Fader.h"
#include "tools/LeaveRoad.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {
struct RaceWithoutRivals : WholeRace {
  RaceWithoutRivals() : WholeRace({.rivals = 0, .hasIntro = false}) {}
  // Starts the race, and lets the AI drive for 3 s.
  void StartAndDrive() {
    Start();
    world::Play(3);
  }
  Vector3 Eye() const { return PositionOf(*race->Camera()->Camera()); }
};

// The interface provides the black screen that hides the race until the car can respawn.
struct RespawnWithInterface : Interface, RaceWithoutRivals {};
}  // namespace

TEST(OutOfBounds, DoesNotResumeAFinishedRace) {
  RaceWithoutRivals whole;
  whole.StartAndDrive();
  whole.race->SetEngineState(wonLevel);
  const Ref<SceneObject> zone = AddKillZoneAhead(whole.Player());
  ASSERT_TRUE(whole.PlayUntil([&] { return whole.Player().DidCrash; }, 10)) << "the car doesn't reach the zone";
  zone->Destroy();  // otherwise the car would reach the zone again after its respawn
  EXPECT_FALSE(whole.PlayUntil(running, 8));
  EXPECT_FALSE(whole.Player().DidCrash) << "the car isn't back on the road";
}

TEST(OutOfBounds, IsSeenFromOutsideAndEndsOnTheTrack) {
  RaceWithoutRivals whole;
  whole.StartAndDrive();
  const auto zone = AddKillZoneAhead(whole.Player());
  ASSERT_TRUE(whole.PlayUntil(outOfBounds, 3));
  zone->SetActive(false);
  world::Play(.5);  // the chase camera still shows the first frame
  EXPECT_GT(Distance(whole.Eye(), GameEngine::CarPosition()), 15);

  EXPECT_TRUE(whole.PlayUntil(running, 5));
  EXPECT_FALSE(whole.Player().DidCrash);
  whole.Player().SwitchToAiControlled();
  world::Play(3);
  EXPECT_GT(whole.Player().Handling()->VelocityMagnitude(), 10) << "the car can't drive on";
}

TEST_F(RespawnWithInterface, WaitsBehindABlackScreenUntilTheRoadIsFree) {
  StartAndDrive();
  const auto zone = AddKillZoneAhead(Player());
  ASSERT_TRUE(PlayUntil(outOfBounds, 3));
  zone->SetActive(false);

  const Ref<SceneObject> obstacle = SceneObject::Create("obstacle");
  obstacle->layer = Layers::EngineRivalCar;
  obstacle->Transform()->SetPosition(GameEngine::CarPosition());
  obstacle->Add<BoxCollider>()->SetSize({40, 20, 500});  // covers the road ahead and behind
  const auto isDark = [] { return UI::Fader::HidesAll(); };
  ASSERT_TRUE(PlayUntil(isDark, 10));
  world::Play(1);
  EXPECT_TRUE(isDark());
  EXPECT_EQ(race->EngineState(), outOfBounds);

  obstacle->Destroy();
  EXPECT_TRUE(PlayUntil(running, .5));
  world::Play(.5);
  EXPECT_FALSE(isDark());
  EXPECT_LT(Distance(Eye(), GameEngine::CarPosition()), 25) << "the camera doesn't return to the player's car";
}

// Adds a row of houses to the right of the car, as a single vertical rectangle.
static Owned<Mesh> AddHousesBeside(const DriftCar& car) {
  constexpr float right = 20, bottom = -30, top = 60, rear = -20, front = 150;  // m from the car
  Owned<Mesh> houses(new Mesh);
  houses->vertices = {
      {.position = {right, bottom, rear}},
      {.position = {right, top, rear}},
      {.position = {right, top, front}},
      {.position = {right, bottom, front}},
  };
  houses->triangles = {0, 1, 2, 0, 2, 3};
  houses->Changed();
  const Ref<SceneObject> row = SceneObject::Create("row");
  row->Transform()->SetPositionAndRotation(PositionOf(car), car.object->Transform()->Rotation());
  row->Add<SceneryOutline>()->mesh = houses.get();
  return houses;
}

TEST(OutOfBounds, IsNotHiddenByHouses) {
  RaceWithoutRivals whole;
  whole.Start();
  // The road leads between houses here. The test adds houses further away from the road, where the camera would be.
  constexpr float firstHouses = 180;  // m from the start
  ASSERT_TRUE(whole.PlayUntil([&] { return whole.Player().TrackProgressVal() >= firstHouses; }, 30));
  LeaveRoad(whole.Player());
  const Owned<Mesh> houses = AddHousesBeside(whole.Player());
  ASSERT_TRUE(whole.PlayUntil(outOfBounds, 5));
  int hiddenFrames = 0;
  const auto isOver = [&] {
    if (SceneryOutline::Hides(whole.Eye(), GameEngine::CarPosition() + Vector3Up)) ++hiddenFrames;
    return whole.race->EngineState() != outOfBounds;
  };
  EXPECT_TRUE(whole.PlayUntil(isOver, 10));
  EXPECT_LE(hiddenFrames, 1);  // the chase camera still shows the first frame
}

TEST(OutOfBounds, IsSeenFromAboveTheLand) {
  RaceWithoutRivals whole;
  whole.rules.level = "track_LA_QRY_IND_versusIndustrialRoad";  // the land beside its tunnels is narrow
  whole.Start();
  whole.Player().SwitchToAiControlled({.setDriverType = true});
  for (int falls = 0; falls < 4; ++falls) {
    world::Play(4);
    LeaveRoad(whole.Player());
    ASSERT_TRUE(whole.PlayUntil(outOfBounds, 5));
    world::Play(.5);  // the chase camera still shows the first frame

    constexpr int land = LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts;  // the road, and the land beside it
    EXPECT_TRUE(Physics::RaycastDown(whole.Eye(), /*range=*/200, land)) << falls;
    ASSERT_TRUE(whole.PlayUntil(running, 5));
  }
}
