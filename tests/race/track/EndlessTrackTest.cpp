// Roads that grow ahead of the player.
#include "game/race/modes/DGameMode.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/World.h"
#include "tests/race/track/LoadedLevel.h"

using namespace engine;
using KovraEngine::TrackManager, KovraEngine::TrackPiece;

TEST(EndlessTrack, DependsOnlyOnItsSeed) {
  const auto first = LoadedLevel("track_LA_ALL_prefabTester", 5).PieceNames();
  Random::Value();  // other random numbers have no influence
  EXPECT_EQ(LoadedLevel("track_LA_ALL_prefabTester", 5).PieceNames(), first);
  EXPECT_NE(LoadedLevel("track_LA_ALL_prefabTester", 6).PieceNames(), first);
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

TEST(EndlessTrack, GrowsAheadAndIsRemovedBehindThePlayer) {
  world::CapturedLog log;  // collects the messages about a car that nobody steers
  DRace rules;
  rules.level = "track_LA_ALL_prefabTester";
  rules.requiredPlacement = 1;
  Ref<GameEngine> race = SetUpLonelyRace(rules, 2);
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
    constexpr float minAhead = 985, maxBehind = 1900;  // m of road
    EXPECT_GE(pieces.back()->Exit->Position().z, z + minAhead);
    EXPECT_GE(pieces.front()->Exit->Position().z, z - maxBehind);
    for (const Ref<TrackPiece>& piece : pieces)
      if (names.empty() || PositionOf(*piece).z > lastStart) {
        lastStart = PositionOf(*piece).z;
        names.push_back(piece->object->name);
      }
    ExpectMatchingNeighbours(pieces);
  }
  EXPECT_GE(biomes.size(), 3u);  // connected by transitions
  constexpr int minSpacing = 5;  // pieces until the same one may appear again
  for (size_t i = minSpacing; i < names.size(); ++i) {
    const auto piecesBefore = std::span(names).subspan(i - minSpacing, minSpacing);
    EXPECT_EQ(std::ranges::count(piecesBefore, names[i]), 0) << names[i] << " again at " << i;
  }
}

TEST(EndlessTrack, PushedObjectsRemainWhenTheirRoadIsRemoved) {
  DRace rules;
  rules.level = "track_LA_FWY_desertFreewayEndless";
  const Ref<GameEngine> race = SetUpLonelyRace(rules, 2);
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

TEST(EndlessTrack, DistancesBetweenCheckpointsIncrease) {
  LoadedLevel run("track_LA_DTN_Endless");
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
  const int firstFive = gates[5] - gates[0], lastFive = gates[15] - gates[10];  // distances over five gates
  EXPECT_GT(lastFive, firstFive + 2) << testing::PrintToString(gates);
}
