// Places for cars in a level: its start, its finish, and where cars return to the road.
#include "engine/storage/Resources.h"
#include "game/race/track/GenericEventNode.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/track/LoadedLevel.h"

using namespace engine;

TEST(Level, FindsSpawnPointsAndFinishOfTheRace) {
  Ref<LevelController> level = world::Make<LevelController>();
  auto add = [&](NODE_TYPE type, NODE_ID id) {
    Ref<GenericEventNode> node = SceneObject::Create("place", level->object)->Add<GenericEventNode>();
    node->nodeType = type;
    node->nodeID = id;
    return node;
  };
  const auto a = add(NODE_TYPE::spawnPoint, NODE_ID::A), b = add(NODE_TYPE::spawnPoint, NODE_ID::A);
  add(NODE_TYPE::spawnPoint, NODE_ID::B);
  const auto otherEnd = add(NODE_TYPE::endpoint, NODE_ID::C), end = add(NODE_TYPE::endpoint, NODE_ID::D);
  DRace rules;
  rules.SpawnID = "A";
  rules.EndID = "D";
  level->Setup(&rules, 1);
  EXPECT_EQ(level->NumFreeSpawnPoints(), 2);
  EXPECT_EQ(level->getSpawnPointByIndex(9, {.removePointFromList = true}), b) << "a number that is too high isn't the last one";
  EXPECT_EQ(level->getNextSpawnPoint(), a);
  EXPECT_EQ(level->GetFinishLineNode(), end);
  EXPECT_FALSE(otherEnd->object->IsActive());
  world::CapturedLog log;
  EXPECT_FALSE(level->getNextSpawnPoint());
  EXPECT_FALSE(level->getNextTakedownSpawnPoint());
  EXPECT_EQ(log.lines.size(), 2u);
}

TEST(Level, ACarThatCrossesTheLineGetsItsPlacement) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Ref<BoxCollider> gate = bench.AddBox(Layers::EngineCollectable, {0, 2, 60}, {40, 10, 5});
  gate->SetTrigger(true);
  Ref<GenericEventNode> line = gate->object->Add<GenericEventNode>();
  line->nodeType = NODE_TYPE::endpoint;
  bench.SetSpeed(30);
  bench.RunUntil([&] { return bench.player->HasCompletedLap(); }, 5);
  EXPECT_TRUE(bench.player->HasCompletedLap());
  EXPECT_EQ(bench.player->carFinalPlacement, 1);
  EXPECT_EQ(line->TriggeredBy(), bench.player);
}

TEST(Level, ARaceCanBeSetUpAndStarted) {
  world::CapturedLog log;
  DRace rules;
  rules.level = "track_LA_RVR_QRY_redRiver";
  rules.requiredPlacement = 1;
  rules.introType = "none";
  Ref<GameEngine> race = SetUpLonelyRace(rules, 3);
  ASSERT_EQ(race->raceSetupState(), GameEngine::RaceSetupState::Complete);
  race->StartRace();
  const float start = GameEngine::CarPosition().z;
  world::Play(4);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  EXPECT_GT(GameEngine::CarPosition().z, start + 60);
  EXPECT_LT(std::abs(GameEngine::CarPosition().y), 2);
  EXPECT_FALSE(race->Level()->IsEndless());
  for (const std::string& line : log.lines)
    if (line.starts_with("error") && line.find("closestNode") == line.npos) ADD_FAILURE() << line;
}

TEST(Level, ACarThatFallsOffAMountainIsPutBackOnTheRoad) {
  world::CapturedLog log;
  DRace rules;
  rules.level = "track_SI_MTN_ridgeClimb";
  rules.introType = "none";
  rules.requiredPlacement = 1;
  Ref<GameEngine> race = SetUpLonelyRace(rules, 2);
  race->StartRace();
  for (int i = 0; i < 1200 && race->EngineState() != ENGINESTATE::running; ++i) world::Frames();
  ASSERT_EQ(race->EngineState(), ENGINESTATE::running);
  Transform& car = *GameEngine::PlayerCar()->object->Transform();
  const float x = car.Position().x, z = car.Position().z + 40;
  for (Vector3 fallPosition : {Vector3(x + 30, -3, z), {x - 22, 25, z}}) {  // down the slope; onto the rocks above the road
    world::Play(.5);
    Vector3 respawnPosition;  // where the car will respawn; a van is parked beside it
    Quaternion respawnRotation;
    bool found = false;
    ASSERT_TRUE(GameEngine::PlayerCar()->GetRespawnPosition(car.Position(), respawnPosition, respawnRotation, found));
    Resources::Load<SceneObject>("Vehicle/Parked/Van")
        ->Copy(race->object)
        ->Transform()
        ->SetPosition(respawnPosition + Vector3(7, 0, 0));
    car.SetPosition(fallPosition);
    for (int i = 0; i < 300 && race->EngineState() != ENGINESTATE::outOfBounds; ++i) world::Frames();
    EXPECT_EQ(race->EngineState(), ENGINESTATE::outOfBounds);
    world::Play(1);
    EXPECT_TRUE(Physics::RaycastDown(car.Position() + Vector3Up, 12, LayerMasks::IgnoreRaycasts))
        << "the car has sunk into the ground";
    world::Play(1.5);  // duration of the shot, and of a short fade to black
    EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
    float ground = 0;
    EXPECT_TRUE(race->Level()->TryGetGroundHeightAt(car.Position(), ground, {.heightOffset = 2}));
    EXPECT_NEAR(car.Position().z, z, 120);
  }
}
