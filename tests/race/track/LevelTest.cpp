// Places for cars in a level: its start, its finish, and where cars return to the road.
#include "engine/storage/Resources.h"
#include "game/race/track/GenericEventNode.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/track/RaceWithoutRivals.h"

using namespace engine;

static Ref<GenericEventNode> AddPlace(LevelController& level, NODE_TYPE type, NODE_ID id) {
  const Ref<GenericEventNode> node = SceneObject::Create("place", level.object)->Add<GenericEventNode>();
  node->nodeType = type;
  node->nodeID = id;
  return node;
}

TEST(Level, FindsSpawnPointsAndFinishOfTheRace) {
  const Ref<LevelController> level = world::Make<LevelController>();
  const auto first = AddPlace(*level, NODE_TYPE::spawnPoint, NODE_ID::A);
  const auto last = AddPlace(*level, NODE_TYPE::spawnPoint, NODE_ID::A);
  AddPlace(*level, NODE_TYPE::spawnPoint, NODE_ID::B);
  const auto otherEnd = AddPlace(*level, NODE_TYPE::endpoint, NODE_ID::C);
  const auto end = AddPlace(*level, NODE_TYPE::endpoint, NODE_ID::D);
  DRace rules;
  rules.SpawnID = "A";
  rules.EndID = "D";
  level->Setup(&rules, /*seed=*/1);
  EXPECT_EQ(level->NumFreeSpawnPoints(), 2);
  constexpr int tooHigh = 9;
  EXPECT_EQ(level->getSpawnPointByIndex(tooHigh, {.removePointFromList = true}), last)
      << "an index that is too high should give the last one";
  EXPECT_EQ(level->getNextSpawnPoint(), first);
  EXPECT_EQ(level->GetFinishLineNode(), end);
  EXPECT_FALSE(otherEnd->object->IsActive());
}

TEST(Level, ReportsMissingSpawnPoints) {
  const Ref<LevelController> level = world::Make<LevelController>();
  const world::CapturedLog log;
  EXPECT_FALSE(level->getNextSpawnPoint());
  EXPECT_FALSE(level->getNextTakedownSpawnPoint());
  EXPECT_EQ(log.lines.size(), 2u);
}

TEST(Level, ACarThatCrossesTheFinishLineGetsItsPlacement) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  const Ref<BoxCollider> lineCollider = bench.AddBox(Layers::EngineCollectable, {0, 2, 60}, {40, 10, 5});
  lineCollider->SetTrigger(true);
  const Ref<GenericEventNode> finishLine = lineCollider->object->Add<GenericEventNode>();
  finishLine->nodeType = NODE_TYPE::endpoint;
  bench.SetSpeed(30);
  bench.RunUntil([&] { return bench.player->HasCompletedLap(); }, 5);
  EXPECT_TRUE(bench.player->HasCompletedLap());
  EXPECT_EQ(bench.player->carFinalPlacement, 1);
  EXPECT_EQ(finishLine->TriggeredBy(), bench.player);
}

TEST(Level, ARaceCanBeSetUpAndStarted) {
  const world::CapturedLog log;
  DRace rules;
  rules.level = "track_LA_RVR_QRY_redRiver";
  rules.requiredPlacement = 1;
  rules.introType = "none";
  const Ref<GameEngine> race = SetUpRaceWithoutRivals(rules, /*trackSeed=*/3);
  ASSERT_EQ(race->raceSetupState(), GameEngine::RaceSetupState::Complete);
  race->StartRace();
  const float start = GameEngine::CarPosition().z;
  world::Play(4);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  EXPECT_GT(GameEngine::CarPosition().z, start + 60);
  EXPECT_LT(std::abs(GameEngine::CarPosition().y), 2);
  EXPECT_FALSE(race->Level()->IsEndless());
  for (const std::string& line : log.lines) EXPECT_FALSE(line.starts_with("error")) << line;
}

namespace {
// The player on a road along a mountain: a slope falls on the right, and rocks rise on the left.
struct MountainRace {
  const world::CapturedLog log;  // collects the messages about a car that has left the road
  DRace rules;
  Ref<GameEngine> race;

  MountainRace() {
    rules.level = "track_SI_MTN_ridgeClimb";
    rules.introType = "none";
    rules.requiredPlacement = 1;
    race = SetUpRaceWithoutRivals(rules, /*trackSeed=*/2);
    race->StartRace();
  }
  static Transform& Car() { return *GameEngine::PlayerCar()->object->Transform(); }

  // Runs frames until the race is in this state. Returns false if that takes more than this many seconds.
  bool WaitFor(ENGINESTATE state, float seconds) const {
    for (float time = 0; time < seconds && race->EngineState() != state; time += float(world::frameTime)) world::Frames();
    return race->EngineState() == state;
  }

  // Parks a van beside the place to which the car would return now. It must not keep the car from returning there.
  void ParkVanBesideRespawnPlace() const {
    const auto respawnPose = GameEngine::PlayerCar()->GetRespawnPosition(Car().Position());
    ASSERT_TRUE(respawnPose);
    const Ref<SceneObject> van = Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy(race->object);
    van->Transform()->SetPosition(respawnPose->position + Vector3(7, 0, 0));
  }
};
}  // namespace

TEST(Level, ACarThatFallsOffAMountainIsPutBackOnTheRoad) {
  const struct {
    const char* description;
    float right;   // m from the start
    float height;  // m
  } cases[] = {{"down the slope", 30, -3}, {"onto the rocks above the road", -22, 25}};
  for (const auto& [description, right, height] : cases) {
    SCOPED_TRACE(description);
    Reset();
    const MountainRace mountain;
    ASSERT_TRUE(mountain.WaitFor(ENGINESTATE::running, /*seconds=*/24));  // after the countdown
    const Vector3 start = MountainRace::Car().Position();
    world::Play(.5);
    mountain.ParkVanBesideRespawnPlace();

    MountainRace::Car().SetPosition({start.x + right, height, start.z + 40});
    EXPECT_TRUE(mountain.WaitFor(ENGINESTATE::outOfBounds, /*seconds=*/6));
    world::Play(1);
    constexpr int landBeyondTheWalls = LayerMasks::IgnoreRaycasts;  // this layer hides the land from other searches for the ground
    EXPECT_TRUE(Physics::RaycastDown(MountainRace::Car().Position() + Vector3Up, 12, landBeyondTheWalls))
        << "the car has sunk into the ground";

    world::Play(1.5);  // duration of the shot, and of a short fade to black
    EXPECT_EQ(mountain.race->EngineState(), ENGINESTATE::running);
    float ground = 0;
    EXPECT_TRUE(mountain.race->Level()->TryGetGroundHeightAt(MountainRace::Car().Position(), ground, {.heightOffset = 2}));
    EXPECT_NEAR(MountainRace::Car().Position().z, start.z + 40, 120) << "the car is put back far away";
  }
}
