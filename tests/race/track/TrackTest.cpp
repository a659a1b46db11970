// Whole roads with a start and a finish.
#include "core/Layers.h"
#include "core/TextHash.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/race/replays/DGhost.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/SmashableObject.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackResources.h"
#include "game/race/traffic/TrafficNode.h"
#include "tests/World.h"
#include "tests/race/track/LoadedLevel.h"
#include "tests/race/track/RaceWithoutRivals.h"

using namespace engine;
using KovraEngine::TrackManager, KovraEngine::TrackPiece;

static void ExpectConnectedPieces(const std::vector<Ref<TrackPiece>>& pieces) {
  Vector3 end(0);
  for (const Ref<TrackPiece>& piece : pieces) {
    EXPECT_LT(Distance(piece->Entrance->Position(), end), .01f);
    end = piece->Exit->Position();
  }
}

// The driving line lies on the ground, leads forwards from the start, meets no wall, and continues beyond the finish.
static void ExpectDrivableLine(LoadedLevel& race, Vector3 start) {
  int nodesBeyondFinish = 0;
  Ref<AISteeringNode> node = race.Track().ActiveTrackPieces().front()->firstAINode();
  while (node->Position().z < start.z) node = node->nextNode;
  for (; node; node = node->nextNode) {
    float ground = 0;
    SCOPED_TRACE(node->object->Path());
    EXPECT_TRUE(race.level->TryGetGroundHeightAt(node->Position(), ground, {.heightOffset = 2}));
    EXPECT_NEAR(ground, node->Position().y, .3f);
    if (Ref<AISteeringNode> next = node->nextNode) {
      EXPECT_GT(next->Position().z, node->Position().z) << "the line leads backwards";
      EXPECT_GT(next->trackProgressValue, node->trackProgressValue);
      const Vector3 bonnet = Vector3Up * 1.5f;  // height at which a car would hit a wall
      EXPECT_FALSE(Physics::Linecast(node->Position() + bonnet, next->Position() + bonnet, LayerMasks::EngineWall))
          << "a wall crosses the line";
    }
    if (node->trackProgressValue > race.level->EndNodeDistanceValue()) ++nodesBeyondFinish;
  }
  EXPECT_GE(nodesBeyondFinish, 3) << "the line ends at the finish";
}

static void ExpectTrafficLanesToTheEnds(LoadedLevel& race) {
  using KovraEngine::TrafficNode;
  const auto& pieces = race.Track().ActiveTrackPieces();
  for (const Ref<TrafficNode>& node : race.level->object->All<TrafficNode>(Scope::Descendants, Inactive::Include)) {
    if (node->nextNode) {
      EXPECT_EQ(node->nextNode->IsOncoming, node->IsOncoming) << "traffic turns round at " << node->object->Path();
      continue;
    }
    // Lanes may only end on the last piece of the track. Lanes that lead towards the start may only end on the first piece.
    const float z = PositionOf(*node).z;
    const bool isAtEnd = node->IsOncoming ? z < pieces.front()->Exit->Position().z : z > pieces.back()->Entrance->Position().z;
    EXPECT_TRUE(isAtEnd) << "traffic stops at " << node->object->Path();
  }
}

TEST(Track, EveryLevelCanBeDrivenFromItsStartToBeyondItsFinish) {
  const char* const levels[] = {
      "track_LA_RVR_QRY_DTN_timeCrisis", "track_LA_FWY_TUN_DTN_RFW_versusHighway", "track_LA_DKS_dockDrivethrough",
      "track_LA_IND_QRY_meltdown", "track_SI_MTN_mountLeapfrog", "track_SI_MTN_BNK_bunkerDrop",
      "track_SI_CAV_ICE_x",  // not used by any race
  };
  for (const char* name : levels) {
    SCOPED_TRACE(name);
    world::CapturedLog log;
    LoadedLevel race(name);
    ExpectConnectedPieces(race.Track().ActiveTrackPieces());
    ASSERT_GE(race.level->NumFreeSpawnPoints(), 6);
    const Vector3 start = race.level->getSpawnPointByIndex(0, {.removePointFromList = true})->object->Transform()->Position();
    race.level->CalculateTrackDistanceValues(start);
    constexpr float minLength = 2000, maxLength = 7000;  // m
    EXPECT_GT(race.level->EndNodeDistanceValue(), minLength);
    EXPECT_LT(race.level->EndNodeDistanceValue(), maxLength);
    ExpectDrivableLine(race, start);
    ExpectTrafficLanesToTheEnds(race);
    EXPECT_TRUE(race.level->object->Get<SmashableObject>(Scope::Descendants, Inactive::Include)) << "there are no loose objects";
    EXPECT_FALSE(log.Has("error")) << testing::PrintToString(log.lines);
  }
}

// Recorded rivals drive the roads on which they were recorded.
TEST(Track, VersusRoadsAreUnchanged) {
  std::set<std::string> levels;
  constexpr int checkedRaces = 140;  // new races are added at the end of the sheet, and aren't checked
  for (int i = 0; i < checkedRaces; ++i) {
    const Row<DRace> race = Data_Gameplay::VersusRaces().As<DRace>()[i];
    if (!race->level.empty()) levels.insert(race->GetLevelLoadPath());
  }
  std::string roads;
  for (const std::string& level : levels)
    for (const std::string& piece : Resources::Load<LevelController>("Tracks/" + level)->trackManager->fixedTrackPieceIDSequence)
      roads += piece + '\n';
  EXPECT_EQ(TextHash(roads), 1375737364u) << "the roads have changed, which makes all recorded drives on them useless";
}

// The dangers of a race's story stand beside its road. content/tracks/Dangers.h explains their letters.
TEST(Track, RacesContainTheDangersOfTheirStories) {
  constexpr NODE_ID turrets = NODE_ID::F, turretsOnSomePieces = NODE_ID::Q;
  constexpr NODE_ID missiles = NODE_ID::M, missilesOnSomePieces = NODE_ID::Z;
  constexpr NODE_ID rocks = NODE_ID::O, rocksOnSomePieces = NODE_ID::P;
  constexpr NODE_ID camps = NODE_ID::N;
  const std::pair<const char*, std::vector<NODE_ID>> races[] = {
      {"track_SI_MTN_mountainBridgeJump", {turrets}},
      {"track_SI_MTN_BNK_mountainSonarFieldVersus", {turrets}},
      {"track_SI_MTN_ridgeClimb", {turrets}},
      {"track_SI_MTN_mountainChopperAssult", {turrets}},
      {"track_SI_MTN_mountainTunnels", {missiles}},
      {"track_SI_MTN_mountainZipZap", {missiles}},
      {"track_SI_MTN_tunnelRun", {missiles}},
      {"track_SI_MTN_tunnelRun", {camps}},
      {"track_SI_MTN_avalanchePlummet", {rocks}},
      {"track_SI_MTN_avalanchePlummet", {rocks, rocksOnSomePieces}},
      {"track_SI_MTN_avalancheNoseDive", {rocks}},
      {"track_SI_MTN_BNK_mountainToMountain", {rocksOnSomePieces, turretsOnSomePieces, missilesOnSomePieces}},
  };
  for (const auto& [name, stories] : races) {
    LoadedLevel race(name);
    race.rules.SetStoryIDs(stories);
    int dangers = 0;
    for (Ref<TrackPiece> piece : race.Track().ActiveTrackPieces())
      if (piece->resourceObjects && !piece->resourceObjects->AssetsForStory(&race.rules).empty()) ++dangers;
    constexpr int minDangers = 3;  // even dangers that are only on some pieces are on a third of them
    EXPECT_GE(dangers, minDangers) << name << " " << EnumNames<NODE_ID>::Of(stories[0]);
  }
}

TEST(Track, ErrorsInFixedTracksAreLogged) {
  Ref<TrackManager> track = world::Make<TrackManager>();
  track->useFixedTrackSet = true;
  track->fixedTrackPieceIDSequence = {"trackPiece_LA_RVR_start"};
  world::CapturedLog log;
  track->BuildInitialTrack();
  EXPECT_TRUE(log.Has("pieces in list (minimum 2)"));
  EXPECT_TRUE(log.Has("fixedTrackPostroll is missing"));
  EXPECT_TRUE(log.Has("TRACK FAILED"));
  EXPECT_TRUE(track->ActiveTrackPieces().empty());
}

TEST(Track, TheRoadBeyondTheFinishHasAtMostTenPieces) {
  Ref<TrackManager> track = world::Make<TrackManager>();
  track->useFixedTrackSet = true;
  track->fixedTrackPieceIDSequence = {"trackPiece_LA_RVR_start", "trackPiece_LA_RVR_straight_A"};
  track->fixedTrackPostrollID = "trackPiece_LA_RVR_straight_A";
  track->fixedTrackPostrollRepeatCount = 25;
  track->BuildInitialTrack();
  EXPECT_EQ(track->ActiveTrackPieces().size(), 2u + 10);
}

TEST(Track, ChampionshipRacesHaveTheirOwnStartDecoration) {
  for (const bool isFestive : {true, false}) {
    Reset();
    DRace rules;
    rules.level = "track_SI_MTN_ridgeClimb";
    rules.StoryID = isFestive ? "V" : "A";  // V: see content::Story::championship; A has no meaning
    const Ref<GameEngine> race = SetUpRaceWithoutRivals(rules, /*trackSeed=*/2);
    const Ref<SceneObject> start = race->Level()->trackManager->ActiveTrackPieces().front()->object;
    EXPECT_EQ(start->Child("championship")->IsActive(), isFestive);
    EXPECT_EQ(start->Child("army")->IsActive(), !isFestive);
  }
}
