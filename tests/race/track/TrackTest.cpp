#include "content/tracks/PieceTemplates.h"
#include "core/TextHash.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/SmashableObject.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TrackResources.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "game/race/traffic/TrafficNode.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using KovraEngine::CivilianRoadBlock, KovraEngine::TrackManager, KovraEngine::TrackPiece;

namespace {

// Loads a level by its name, and sets it up for a race from spawn point A to finish A.
struct Level {
  DRace rules;
  Ref<GameEngine> race = Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  Ref<LevelController> level;
  Level(const std::string& name, int seed = 1) {
    rules.SpawnID = rules.EndID = "A";
    GameEngine::currentRace = &rules;
    level = Resources::Load<LevelController>("Tracks/" + DLevel::GetLevelLoadPath(name, DLevel::GetEnvironmentByName(name)))
                ->object->Copy(race->object)
                ->Get<LevelController>();
    level->Setup(&rules, seed);
  }
  TrackManager& Track() { return *level->trackManager; }
  std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (Ref<TrackPiece> piece : Track().ActiveTrackPieces()) names.push_back(piece->object->name);
    return names;
  }
};

// Sets up a race without rivals.
Ref<GameEngine> RaceOn(DRace& rules, int seed) {
  SceneObject::Create("timers")->Add<Timers>();
  Ref<GameEngine> race = Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  auto driver = MakeShared<DGhost>(0, "", KovraEngine::Vehicles::VehicleDescriptor("Car=gtx"), 600);
  EXPECT_TRUE(world::Finish(race->SetupRaceAsync(&rules, driver, {}, seed)));
  return race;
}

}  // namespace

static void ExpectConnectedPieces(const std::vector<Ref<TrackPiece>>& pieces) {
  Vector3 end(0);
  for (const Ref<TrackPiece>& piece : pieces) {
    EXPECT_LT(Distance(piece->Entrance->Position(), end), .01f);
    end = piece->Exit->Position();
  }
}

// The driving line lies on the ground, leads forwards from the start, meets no wall, and continues beyond the finish.
static void ExpectDrivableLine(Level& race, Vector3 start) {
  int nodesBeyondFinish = 0;
  Ref<AISteeringNode> node = race.Track().ActiveTrackPieces().front()->firstAINode();
  while (node->Position().z < start.z) node = node->nextNode;
  for (; node; node = node->nextNode) {
    float ground = 0;
    EXPECT_TRUE(race.level->TryGetGroundHeightAt(node->Position(), ground, {.heightOffset = 2}));
    EXPECT_NEAR(ground, node->Position().y, .3f) << node->object->Path();
    if (Ref<AISteeringNode> next = node->nextNode) {
      EXPECT_GT(next->Position().z, node->Position().z);
      EXPECT_GT(next->trackProgressValue, node->trackProgressValue);
      EXPECT_FALSE(
          Physics::Linecast(node->Position() + Vector3Up * 1.5f, next->Position() + Vector3Up * 1.5f, LayerMasks::EngineWall))
          << node->object->Path();
    }
    if (node->trackProgressValue > race.level->EndNodeDistanceValue()) ++nodesBeyondFinish;
  }
  EXPECT_GE(nodesBeyondFinish, 3);
}

static void ExpectTrafficLanesToTheEnds(Level& race) {
  using KovraEngine::TrafficNode;
  const auto& pieces = race.Track().ActiveTrackPieces();
  for (const Ref<TrafficNode>& node : race.level->object->All<TrafficNode>(Scope::Descendants, Inactive::Include))
    if (node->nextNode) {
      EXPECT_EQ(node->nextNode->IsOncoming, node->IsOncoming) << "traffic turns round at " << node->object->Path();
    } else {
      EXPECT_TRUE(node->IsOncoming ? PositionOf(*node).z < pieces.front()->Exit->Position().z
                                   : PositionOf(*node).z > pieces.back()->Entrance->Position().z)
          << "traffic stops at " << node->object->Path();
    }
}

TEST(Track, EveryLevelCanBeDrivenFromItsStartToBeyondItsFinish) {
  for (const char* name :
      {"track_LA_RVR_QRY_DTN_timeCrisis", "track_LA_FWY_TUN_DTN_RFW_versusHighway", "track_LA_DKS_dockDrivethrough",
          "track_LA_IND_QRY_meltdown", "track_SI_MTN_mountLeapfrog", "track_SI_MTN_BNK_bunkerDrop", "track_SI_CAV_ICE_x"}) {
    SCOPED_TRACE(name);
    world::CapturedLog log;
    Level race(name);
    ExpectConnectedPieces(race.Track().ActiveTrackPieces());
    ASSERT_GE(race.level->NumFreeSpawnPoints(), 6);
    const Vector3 start = race.level->getSpawnPointByIndex(0, {.removePointFromList = true})->object->Transform()->Position();
    race.level->CalculateTrackDistanceValues(start);
    EXPECT_GT(race.level->EndNodeDistanceValue(), 2000);
    EXPECT_LT(race.level->EndNodeDistanceValue(), 7000);
    ExpectDrivableLine(race, start);
    ExpectTrafficLanesToTheEnds(race);
    EXPECT_TRUE(race.level->object->Get<SmashableObject>(Scope::Descendants, Inactive::Include)) << "there are no loose objects";
    EXPECT_FALSE(log.Has("error")) << log.lines.front();
    race.race->object->Destroy();
  }
}

// Recorded rivals drive the roads on which they were recorded. New races are appended to the sheet, behind those that are checked
// here.
TEST(Track, VersusRoadsAreUnchanged) {
  std::set<std::string> levels;
  for (int i = 0; i < 140; ++i)
    if (Row<DRace> race = Data_Gameplay::VersusRaces().As<DRace>()[i]; !race->level.empty())
      levels.insert(race->GetLevelLoadPath());
  std::string roads;
  for (const std::string& level : levels)
    for (const std::string& piece : Resources::Load<LevelController>("Tracks/" + level)->trackManager->fixedTrackPieceIDSequence)
      roads += piece + '\n';
  EXPECT_EQ(TextHash(roads), 1375737364u) << "the roads have changed, which makes all recorded drives on them useless";
}

// Where the road narrows at the mouth of a tunnel, walls keep cars from driving past it.
TEST(Track, WallsBlockTheWayPastATunnelEntrance) {
  for (const char* name :
      {"track_LA_RVR_QRY_redRiver", "track_LA_RVR_DTN_FWY_bigCityLife", "track_LA_IND_RVR_DTN_warpDriveEngaged"}) {
    Level race(name);
    int mouths = 0;
    for (Ref<TrackPiece> piece : race.Track().ActiveTrackPieces()) {
      if (piece->object->name.find("transition") == std::string::npos) continue;
      ++mouths;
      const Vector3 road = piece->Entrance->Position() + Vector3(0, 1, 12);
      for (float side : {-1.f, 1.f}) {
        const RaycastHit edge = Physics::Raycast(road, {side, 0, 0}, 60, LayerMasks::EngineWall);
        ASSERT_TRUE(edge) << piece->object->name;
        const Vector3 beside = edge.point - Vector3(side, 0, 0);
        float ground = 0;  // height of the ground beyond the mouth, if no wall is in the way
        EXPECT_TRUE(Physics::Raycast(beside, Vector3Forward, 80, LayerMasks::EngineWall) ||
            race.level->TryGetGroundHeightAt(beside + Vector3(0, 0, 80), ground, {.heightOffset = 2}))
            << piece->object->name << " " << side;
      }
    }
    EXPECT_GT(mouths, 0) << name;
    race.race->object->Destroy();
  }
}

// Barriers and rails guide cars that slide along a wall back onto the road. Nothing may stick out and stop them.
TEST(Track, WallsHaveNoObstaclesForSlidingCars) {
  int walls = 0;
  const auto look = [&](const std::string& name, Vector3 from, Vector3 forward, float side) {
    const RaycastHit wall = Physics::Raycast(from, Cross(Vector3Up, forward) * side, 40, LayerMasks::EngineWall);
    const Vector3 along = Cross(Vector3Up, wall.normal) * side;
    if (!wall || Dot(along, forward) < 0.7f) return;
    ++walls;
    const RaycastHit next = Physics::Raycast(wall.point + wall.normal * 0.1f, along, 6, LayerMasks::EngineWall);
    EXPECT_FALSE(next && Dot(next.normal, along) < -0.6f) << name << " " << next.point.x << " " << next.point.z;
  };
  for (const content::AreaInfo& area : content::Areas())
    for (int shape = 0; shape < int(content::Shape::Count); ++shape) {
      if (!content::CanBeIn(area.area, content::Shape(shape))) continue;
      const std::string name = content::PieceName(area.area, content::Shape(shape), 0);
      const Ref<SceneObject> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy();
      for (const auto& node : piece->All<AISteeringNode>(Scope::Descendants, Inactive::Include)) {
        if (!node->nextNode) continue;
        const Vector3 segment = node->nextNode->Position() - node->Position();
        for (float ahead = 0; ahead < Magnitude(segment); ahead += 4)
          for (float side : {-1.f, 1.f})
            look(name, node->Position() + Normalized(segment) * ahead + Vector3(0, 0.6f, 0), Normalized(segment), side);
      }
      piece->Destroy();
    }
  EXPECT_GT(walls, 1000);
}

// Returns the distance in m from the road's centre to the nearest wall on either side, around the middle of a track piece.
static float DistanceToWall(const std::string& name) {
  const Ref<SceneObject> piece = Resources::Load<SceneObject>("Development/Trackpieces/" + name)->Copy();
  const content::Piece& road = content::ModelOf(name);
  float minDistance = 99;
  for (float z = road.length * .4f; z < road.length * .6f; z += 4)
    for (float side : {-1.f, 1.f}) {
      const Vector3 middle = road.PositionAt(z, 0, 1), direction = Normalized(road.PositionAt(z, side, 1) - middle);
      if (const RaycastHit wall = Physics::Raycast(middle, direction, 99, LayerMasks::EngineWall))
        minDistance = std::min(minDistance, wall.distance);
    }
  piece->Destroy();
  return minDistance;
}

TEST(Track, BendsAreWiderThanStraights) {
  using content::Shape;
  constexpr float minDifference = 3.4f;  // m
  for (const content::AreaInfo& area : content::Areas()) {
    const float usual = DistanceToWall(content::PieceName(area.area, Shape::Straight, 0));
    for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Sweep})
      for (int variant = 0; variant < content::variants; ++variant) {
        const std::string name = content::PieceName(area.area, shape, variant);
        EXPECT_GT(DistanceToWall(name), usual + minDifference) << name;
      }
  }
}

// The road never drops faster than a car falls. Crests and ramps, from which cars are meant to fly, aren't tested.
TEST(Track, FastCarsStayOnTheRoadInBends) {
  using content::Shape;
  constexpr float speed = 70, step = content::Piece::edgeStep;  // m/s; m
  for (Shape shape : {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Dip, Shape::Sweep})
    for (content::Area area : {content::Area::Downtown, content::Area::Mountain})
      for (int variant = 0; variant < content::VariantsOf(shape); ++variant) {
        const std::string name = content::PieceName(area, shape, variant);
        const content::Piece& piece = content::ModelOf(name);
        for (const auto* edge : {&piece.leftEdge, &piece.rightEdge})
          for (size_t i = 2; i + 2 < edge->size(); ++i) {
            const float bend = ((*edge)[i - 2].y + (*edge)[i + 2].y - 2 * (*edge)[i].y) / (4 * step * step);
            ASSERT_GT(bend * speed * speed, Physics::Gravity.y) << name << " at " << float(i) * step << " m";
          }
      }
}

// For track designers: ValidateNodeChain links the nodes that they have placed, and UpdateWidth measures the road there.
TEST(Track, ValidatingNodesLinksAndMeasuresThem) {
  RaceBench bench;
  bench.AddBox(Layers::EngineWall, {-7, 1, 50}, {1, 4, 200});
  bench.AddBox(Layers::EngineWall, {9, 1, 35}, {1, 4, 12});  // beside the road between the first two nodes
  const Ref<SceneObject> line = SceneObject::Create("line");
  std::vector<Ref<AISteeringNode>> nodes;
  for (float z : {20.f, 50.f, 80.f}) {
    nodes.push_back(SceneObject::Create("node", line)->Add<AISteeringNode>());
    nodes.back()->object->Transform()->SetPosition({0, 1, z});
  }
  nodes[2]->nextNode = nodes[2];
  nodes[0]->ValidateNodeChain();
  EXPECT_EQ(nodes[0]->nextNode, nodes[1]);
  EXPECT_EQ(nodes[1]->nextNode, nodes[2]);
  nodes[2]->ValidateNodeChain();
  EXPECT_FALSE(nodes[2]->nextNode);
  nodes[0]->width = {20, 20, false, {}, {}};
  nodes[0]->UpdateWidth(true);
  EXPECT_NEAR(nodes[0]->width.totalWidth(), 15, .2f);
  EXPECT_FALSE(nodes[0]->width.raycast);
}

TEST(Track, EndlessTracksDependOnlyOnTheirSeed) {
  const auto first = Level("track_LA_ALL_prefabTester", 5).Names();
  Random::Value();
  EXPECT_EQ(Level("track_LA_ALL_prefabTester", 5).Names(), first);
  EXPECT_NE(Level("track_LA_ALL_prefabTester", 6).Names(), first);
  for (size_t i = 1; i < first.size(); ++i) EXPECT_NE(first[i], first[i - 1]);
}

// Neighbouring pieces continue each other's driving line and scenery.
static void ExpectMatchingNeighbours(const std::vector<Ref<TrackPiece>>& pieces) {
  for (size_t i = 1; i < pieces.size(); ++i) {
    const TrackPiece &last = *pieces[i - 1], &piece = *pieces[i];
    EXPECT_EQ(piece.firstAINode()->prevNode, last.finalAINode());
    EXPECT_GT(piece.firstAINode()->trackProgressValue, last.finalAINode()->trackProgressValue);
    EXPECT_EQ(piece.coreBiome, last.outroBiome == BIOME::NA ? last.coreBiome : last.outroBiome)
        << piece.object->name << " after " << last.object->name;
  }
}

TEST(Track, EndlessTracksGrowAheadAndAreRemovedBehindThePlayer) {
  world::CapturedLog log;  // collects the messages about a car that nobody steers
  DRace rules;
  rules.level = "track_LA_ALL_prefabTester";
  rules.SpawnID = rules.EndID = "A";
  rules.requiredPlacement = 1;
  Ref<GameEngine> race = RaceOn(rules, 2);
  EXPECT_FALSE(race->object->Child("Finish")->IsActive());
  race->StartRace();
  std::set<BIOME> biomes;
  std::vector<std::string> names;  // of all track pieces, in order
  float lastStart = 0;             // z in m at which the last of them begins
  for (float z = 300; z < 6000; z += 150) {
    GameEngine::PlayerCar()->object->Transform()->SetPosition({0, 500, z});
    for (int i = 0; i < 24; ++i) {
      world::Frames();
      for (const Ref<TrackPiece>& piece : SceneObject::AllInScenes<TrackPiece>())  // also one that is still being built
        if (piece != race->Level()->trackManager->ActiveTrackPieces().front()) {
          EXPECT_GT(PositionOf(*piece).z, 0) << piece->object->name;
        }
    }
    biomes.insert(race->Level()->LastPieceBiome());
    const auto& pieces = race->Level()->trackManager->ActiveTrackPieces();
    EXPECT_GE(pieces.back()->Exit->Position().z, z + 985);
    EXPECT_GE(pieces.front()->Exit->Position().z, z - 1900);
    for (const Ref<TrackPiece>& piece : pieces)
      if (names.empty() || PositionOf(*piece).z > lastStart) {
        lastStart = PositionOf(*piece).z;
        names.push_back(piece->object->name);
      }
    ExpectMatchingNeighbours(pieces);
  }
  EXPECT_GE(biomes.size(), 3u);  // connected by transitions
  constexpr int minSpacing = 5;  // pieces until the same one may appear again
  for (size_t i = minSpacing; i < names.size(); ++i)
    EXPECT_EQ(std::count(names.begin() + long(i) - minSpacing, names.begin() + long(i), names[i]), 0)
        << names[i] << " again at " << i;
}

TEST(Track, PushedObjectsRemainWhenTheirRoadIsRemoved) {
  DRace rules;
  rules.level = "track_LA_FWY_desertFreewayEndless";
  rules.SpawnID = rules.EndID = "A";
  const Ref<GameEngine> race = RaceOn(rules, 2);
  race->StartRace();
  const Ref<TrackPiece> first = race->Level()->trackManager->ActiveTrackPieces().front();
  const Ref<FilledWhenNear> place = SceneObject::Create("place", first->object)->Add<FilledWhenNear>();
  place->things = {{"Track/Lorry", {9, 0, 0}}};
  world::Frames();
  const Ref<SceneObject> lorry = place->object->Get<KovraEngine::CivilianCar>(Scope::Descendants)->object;
  for (float z = 300; z < 4000; z += 150) {
    GameEngine::PlayerCar()->object->Transform()->SetPosition({0, 500, z});
    lorry->Transform()->SetPosition({0, 500, z + 8});
    world::Frames(12);
  }
  EXPECT_FALSE(first);
  ASSERT_TRUE(lorry);
  EXPECT_TRUE(lorry->IsActive());
}

TEST(Track, ErrorsInFixedTracksAreLogged) {
  Ref<TrackManager> track = world::Make<TrackManager>();
  track->useFixedTrackSet = true;
  track->fixedTrackPieceIDSequence = {"trackPiece_LA_RVR_start"};
  world::CapturedLog log;
  track->BuildInitialTrack();
  EXPECT_TRUE(log.Has("not enogub pieces"));
  EXPECT_TRUE(log.Has("fixedTrackPostroll is missing"));
  EXPECT_TRUE(log.Has("TRACK FAILED"));
  EXPECT_TRUE(track->ActiveTrackPieces().empty());

  track->fixedTrackPieceIDSequence.push_back("trackPiece_LA_RVR_straight_A");
  track->fixedTrackPostrollID = "trackPiece_LA_RVR_straight_A";
  track->fixedTrackPostrollRepeatCount = 25;
  track->BuildInitialTrack();
  EXPECT_EQ(track->ActiveTrackPieces().size(), 12u);
}

TEST(Track, PathsContainTheFolderOfTheArea) {
  for (auto [id, path] : {std::pair("trackPiece_transition_LA_RVR_DTN", "LA Transitions/"), {"trackPiece_LA_RFW_a", "LA Freeway/"},
           {"trackPiece_SI_TUN_a", "SI Tundra/"}, {"X_y", "X TestLab/"}})
    EXPECT_EQ(TrackManager::getFullPath(id), std::string("Development/Trackpieces/") + path + id);
  EXPECT_EQ(TrackManager::getFullPath("other"), "Development/other");
}

// ---- the driving line

static Ref<AISteeringNode> AddNode(Ref<SceneObject> level, Vector3 position) {
  Ref<AISteeringNode> node = SceneObject::Create("node", level)->Add<AISteeringNode>();
  node->object->Transform()->SetPosition(position);
  return node;
}

TEST(DrivingLine, ProgressOnABranchContinuesFromTheFork) {
  Ref<LevelController> level = world::Make<LevelController>();
  std::vector<Ref<AISteeringNode>> nodes;
  for (int i = 0; i < 5; ++i) {
    nodes.push_back(AddNode(level->object, {0, 0, 10 * i}));
    if (i) nodes[size_t(i) - 1]->nextNode = nodes.back();
  }
  Ref<AISteeringNode> branch = AddNode(level->object, {10, 0, 10}), end = AddNode(level->object, {10, 0, 20});
  nodes[1]->altNextNode = branch;
  branch->nextNode = end;
  end->nextNode = nodes[3];
  branch->isAltPath = end->isAltPath = true;
  world::CapturedLog log;  // the level has no finish, which is logged
  level->CalculateTrackDistanceValues(Vector3Zero);
  for (int i = 0; i < 5; ++i) EXPECT_FLOAT_EQ(nodes[size_t(i)]->trackProgressValue, float(10 * i));
  EXPECT_FLOAT_EQ(branch->trackProgressValue, 20);
  EXPECT_FLOAT_EQ(end->trackProgressValue, 30);  // average of its own distance and that of the next node, which are both 30
  EXPECT_EQ(nodes[3]->prevNode, nodes[2]);
  EXPECT_EQ(nodes[0]->segmentNormalForward, Vector3(0, 0, 1));
  EXPECT_EQ(nodes[0]->segmentNormalRight, Vector3(-1, 0, 0));

  nodes[4]->nextNode = nodes[0];  // the nodes now form a circle
  for (auto& node : nodes) {
    node->prevNode = nullptr;
    node->trackProgressValue = 0;
  }
  nodes[1]->altNextNode = nullptr;
  level->doPrevNodeChainLinking(nodes[0]);
  EXPECT_TRUE(log.Has("bailed out"));
}

// ---- places and triggers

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
  EXPECT_EQ(level->getSpawnPointByIndex(9, {.removePointFromList = true}), b);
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

// For track designers, who want to see the shapes without their textures.
TEST(Track, AllPartsCanUseOneOverrideMaterial) {
  Level level("track_LA_RVR_QRY_redRiver");
  const Owned<Material> clay = Material::Create("Surface");
  level.race->autoOverrideAllEnviro = true;
  level.race->overrideMaterial = clay.get();
  const auto parts =
      level.Track().AddTrackPiece("trackPiece_LA_RVR_straight_A")->object->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
  EXPECT_FALSE(parts.empty());
  for (const Ref<MeshRenderer>& part : parts) EXPECT_EQ(part->SharedMaterial(), clay.get()) << part->object->name;
}

// ---- with a race

TEST(Level, ARaceCanBeSetUpAndStarted) {
  world::CapturedLog log;
  DRace rules;
  rules.level = "track_LA_RVR_QRY_redRiver";
  rules.SpawnID = rules.EndID = "A";
  rules.requiredPlacement = 1;
  rules.introType = "none";
  Ref<GameEngine> race = RaceOn(rules, 3);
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

// The dangers that the story of a race mentions stand beside its road.
TEST(Track, RacesContainTheDangersOfTheirStories) {
  using enum NODE_ID;
  const std::pair<const char*, std::vector<NODE_ID>> races[] = {{"track_SI_MTN_mountainBridgeJump", {F}},
      {"track_SI_MTN_BNK_mountainSonarFieldVersus", {F}}, {"track_SI_MTN_ridgeClimb", {F}},
      {"track_SI_MTN_mountainChopperAssult", {F}}, {"track_SI_MTN_mountainTunnels", {M}}, {"track_SI_MTN_mountainZipZap", {M}},
      {"track_SI_MTN_tunnelRun", {M}}, {"track_SI_MTN_tunnelRun", {N}}, {"track_SI_MTN_avalanchePlummet", {O}},
      {"track_SI_MTN_avalanchePlummet", {O, P}}, {"track_SI_MTN_avalancheNoseDive", {O}},
      {"track_SI_MTN_BNK_mountainToMountain", {P, Q, Z}}};
  for (const auto& [name, stories] : races) {
    Level race(name);
    race.rules.SetStoryIDs(stories);
    int dangers = 0;
    for (Ref<TrackPiece> piece : race.Track().ActiveTrackPieces())
      if (piece->resourceObjects && !piece->resourceObjects->AssetsForStory(&race.rules).empty()) ++dangers;
    EXPECT_GE(dangers, 3) << name << " " << EnumNames<NODE_ID>::Of(stories[0]);
    race.race->object->Destroy();
  }
}

TEST(Track, ACarThatFallsOffAMountainIsPutBackOnTheRoad) {
  world::CapturedLog log;
  DRace rules;
  rules.level = "track_SI_MTN_ridgeClimb";
  rules.SpawnID = rules.EndID = "A";
  rules.introType = "none";
  rules.requiredPlacement = 1;
  Ref<GameEngine> race = RaceOn(rules, 2);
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

TEST(Track, PiecesMarkShortcutsTunnelsAndBoostStretches) {
  const auto piece = [](const std::string& name) {
    return Resources::Load<SceneObject>("Development/Trackpieces/trackPiece_" + name);
  };
  const auto count = [](Ref<SceneObject> piece, auto condition) {
    return std::ranges::count_if(piece->All<AISteeringNode>(Scope::Descendants, Inactive::Include), condition);
  };
  const auto isShortcut = [](auto& node) { return node->isAShortcut; };
  const auto isForBoost = [](auto& node) { return node->recommendAIBoost; };
  long shortcuts = 0, forks = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_FWY", "SI_MTN"})
    for (const char* variant : {"_fork_A", "_fork_B", "_fork_C"}) {
      shortcuts += count(piece(std::string(area) + variant), isShortcut);
      ++forks;
    }
  EXPECT_GT(shortcuts, 0);
  EXPECT_LT(shortcuts, forks);  // at the other forks, no branch is shorter
  EXPECT_GT(count(piece("LA_DTN_straight_A"), isForBoost), 0);
  EXPECT_EQ(count(piece("LA_DTN_chicane_A"), isForBoost), 0);

  const auto range = [&](const std::string& name, NODE_TYPE type) {  // m along the piece
    std::vector<float> z;
    for (const auto& node : piece(name)->All<GenericEventNode>(Scope::Descendants, Inactive::Include))
      if (node->nodeType == type) z.push_back(PositionOf(*node).z);
    return std::ranges::minmax(z);
  };
  EXPECT_LT(range("LA_DTN_tunnel_A", NODE_TYPE::tunnelEntrance).max, range("LA_DTN_tunnel_A", NODE_TYPE::tunnelExit).max);
  const std::string start = content::StartPieceOf(content::Area::Downtown).substr(std::string_view("trackPiece_").size());
  EXPECT_GT(range(start, NODE_TYPE::takedownSpawnPoint).min, range(start, NODE_TYPE::spawnPoint).max + 75)
      << "targets start in the same place as the player";

  const auto blocks = piece("LA_DTN_straight_A")->All<CivilianRoadBlock>(Scope::Descendants, Inactive::Include);
  ASSERT_EQ(blocks.size(), 1u);
  ASSERT_FALSE(blocks[0]->affectedNodes.empty());
  for (auto& node : blocks[0]->affectedNodes) EXPECT_FALSE(node->IsOncoming);
}

TEST(Track, FixedRoadsVaryAndHaveSafeLandings) {
  int ramps = 0;
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    SCOPED_TRACE(level->id);
    const auto& pieces = Resources::Load<LevelController>("Tracks/" + DLevel::GetLevelLoadPath(level->id, level->environment))
                             ->trackManager->fixedTrackPieceIDSequence;
    const bool isForAll = level->id.find("Leapfrog") == std::string::npos;  // that level begins with narrow ramps
    int before = 0;                                                         // ramps so far
    for (size_t i = 1; i < pieces.size(); ++i) {
      const auto shape = [&](size_t at) { return pieces[at].substr(0, pieces[at].size() - 2); };  // without its variant
      EXPECT_NE(pieces[i], pieces[i - 1]);
      EXPECT_TRUE(shape(i) != shape(i - 1) || shape(i).ends_with("_straight") || shape(i).ends_with("_sweep"))
          << shape(i) << " twice";
      if (pieces[i - 1].find("_jump") == std::string::npos) continue;
      EXPECT_EQ(pieces[i].find("_bend"), std::string::npos) << "cars land in the ramp's wall";
      EXPECT_EQ(pieces[i].find("_sweep"), std::string::npos) << "cars land in the ramp's wall";
      const bool isNarrow = pieces[i - 1].back() - 'A' >= content::variants;
      EXPECT_FALSE(isNarrow && isForAll && before < 2) << "the first ramp is a narrow one";
      ++before;
      ++ramps;
    }
  }
  EXPECT_GT(ramps, 20);
}

TEST(Track, RoadsDoNotBeginWithALongStraight) {
  using enum content::Shape;
  const auto asksForSomething = [](const content::Piece& piece) {
    const auto bends = [](const content::TrackNode& node) { return std::abs(node.forward.x) > .25f; };
    return content::IsRamp(piece.shape) || piece.shape == Fork || piece.shape == Chicane ||
        std::ranges::any_of(piece.drivingLine, bends);
  };
  for (const Row<DLevel> level : Data_Gameplay::Level().ToArray()) {
    const auto& pieces = Resources::Load<LevelController>("Tracks/" + DLevel::GetLevelLoadPath(level->id, level->environment))
                             ->trackManager->fixedTrackPieceIDSequence;
    if (!pieces.empty()) {
      EXPECT_TRUE(asksForSomething(content::ModelOf(pieces[1]))) << level->id << ": " << pieces[1];
    }
  }
}

TEST(Track, WindingPiecesHaveALongerParTime) {
  const auto slowness = [](const std::string& name) {
    const auto piece =
        Resources::Load<TrackPiece>("Development/Trackpieces/trackPiece_LA_FWY_" + name)->object->Copy()->Get<TrackPiece>();
    return piece->ParTimeBadCar() / piece->GetFullLength();
  };
  EXPECT_GT(slowness("S_A"), slowness("straight_A") * 1.05f);
}

TEST(Track, DistancesBetweenCheckpointsIncrease) {
  Level run("track_LA_DTN_Endless");
  DGameMode mode;
  run.rules.gameMode = &mode;
  run.rules.isEndless = true;
  run.rules.raceMode = DRace::eRaceMode::Distance;
  std::vector<int> gates;  // number of equal track pieces before each checkpoint
  for (int pieces = 1; gates.size() < 16; ++pieces) {
    const Ref<TrackPiece> piece = run.Track().AddTrackPiece("trackPiece_LA_DTN_straight_A");
    if (!piece->isDistanceModeCheckpoint) continue;
    gates.push_back(pieces);
    const bool repairs = gates.size() % 3 == 0;
    EXPECT_EQ(piece->isHealthRestoreCheckpoint, repairs) << gates.size();
    EXPECT_EQ(piece->object->Get<DistanceCheckPoint>(Scope::Descendants, Inactive::Include)->spanners->IsSwitchedOn(), repairs)
        << "only gates that repair show spanners";
  }
  EXPECT_GT(gates[15] - gates[10], gates[5] - gates[0] + 2) << testing::PrintToString(gates);
}

TEST(Track, OnlyIceRoadsAreSlippery) {
  using KovraEngine::GroundSurfaceSampler;
  for (const auto& [piece, isIce] : {std::pair("SI_ICE_bendLeft_A", true), {"LA_DTN_bendLeft_A", false}}) {
    const auto road = Resources::Load<SceneObject>(std::string("Development/Trackpieces/trackPiece_") + piece)
                          ->Get<GroundSurfaceSampler>(Scope::Descendants, Inactive::Include);
    EXPECT_EQ(road && road->SurfaceType == KovraEngine::GroundSurfaceSamplerType::SNOW, isIce) << piece;
  }
}

TEST(Track, ChampionshipRacesHaveTheirOwnStartDecoration) {
  for (const bool isFestive : {true, false}) {
    Reset();
    DRace rules;
    rules.level = "track_SI_MTN_ridgeClimb";
    rules.SpawnID = rules.EndID = "A";
    rules.StoryID = isFestive ? "V" : "A";
    const Ref<GameEngine> race = RaceOn(rules, 2);
    const Ref<SceneObject> start = race->Level()->trackManager->ActiveTrackPieces().front()->object;
    EXPECT_EQ(start->Child("championship")->IsActive(), isFestive);
    EXPECT_EQ(start->Child("army")->IsActive(), !isFestive);
  }
}
