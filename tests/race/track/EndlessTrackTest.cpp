// Roads that grow ahead of the player.
#include <functional>
#include "game/race/modes/DGameMode.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/World.h"
#include "tests/race/track/LoadedLevel.h"
#include "tests/race/track/RaceWithoutRivals.h"

using namespace engine;
using KovraEngine::TrackManager, KovraEngine::TrackPiece;

static const char* const allAreas = "track_LA_ALL_prefabTester";  // an endless level that leads through all areas

namespace {
// An endless race in which the player's car is carried along, high above the road.
struct EndlessFlight {
  static constexpr float height = 500;             // m
  static constexpr float start = 300, step = 150;  // m along the road
  static constexpr int framesPerStep = 24;         // enough to build a piece of road

  const world::CapturedLog log;  // keeps the messages about a car that nobody steers out of the test's output
  DRace rules;
  Ref<GameEngine> race;

  explicit EndlessFlight(const std::string& level) {
    rules.level = level;
    rules.requiredPlacement = 1;
    race = SetUpRaceWithoutRivals(rules, /*trackSeed=*/2);
    race->StartRace();
  }
  const std::vector<Ref<TrackPiece>>& Pieces() const { return race->Level()->trackManager->ActiveTrackPieces(); }

  // Moves the car on in steps, and waits after each of them until the road has grown. afterStep: called with the car's z in m
  void FlyTo(float end, const std::function<void(float)>& afterStep) const {
    for (float z = start; z < end; z += step) {
      GameEngine::PlayerCar()->object->Transform()->SetPosition({0, height, z});
      world::Frames(framesPerStep);
      afterStep(z);
    }
  }
};
}  // namespace

TEST(EndlessTrack, DependsOnlyOnItsSeed) {
  const auto first = LoadedLevel(allAreas, /*trackSeed=*/5).PieceNames();
  Random::Value();  // a draw in between must not change the next track
  EXPECT_EQ(LoadedLevel(allAreas, 5).PieceNames(), first);
  EXPECT_NE(LoadedLevel(allAreas, 6).PieceNames(), first);
  for (size_t i = 1; i < first.size(); ++i) EXPECT_NE(first[i], first[i - 1]) << "a piece follows itself";
}

TEST(EndlessTrack, GrowsAheadAndIsRemovedBehindThePlayer) {
  constexpr float removalDistance = 1500;  // m behind the player
  constexpr float maxPieceLength = 400;    // m
  const EndlessFlight flight(allAreas);
  EXPECT_FALSE(flight.race->object->Child("Finish")->IsActive());
  flight.FlyTo(6000, [&](float z) {
    EXPECT_GT(flight.Pieces().back()->Exit->Position().z, z + flight.race->ViewDistance()) << "the end of the road is visible";
    EXPECT_GT(flight.Pieces().front()->Exit->Position().z, z - removalDistance - maxPieceLength) << "old road isn't removed";
  });
}

// Neighbouring pieces continue each other's driving line and scenery.
static void ExpectMatchingNeighbors(const std::vector<Ref<TrackPiece>>& pieces) {
  for (size_t i = 1; i < pieces.size(); ++i) {
    const TrackPiece &last = *pieces[i - 1], &piece = *pieces[i];
    EXPECT_EQ(piece.firstAINode()->prevNode, last.finalAINode());
    EXPECT_GT(piece.firstAINode()->trackProgressValue, last.finalAINode()->trackProgressValue);
    // A piece that leads to another area names it in outroBiome.
    const BIOME expectedArea = last.outroBiome == BIOME::NA ? last.coreBiome : last.outroBiome;
    EXPECT_EQ(piece.coreBiome, expectedArea) << piece.object->name << " after " << last.object->name;
  }
}

TEST(EndlessTrack, TransitionsConnectItsAreas) {
  const EndlessFlight flight(allAreas);
  std::set<BIOME> areas;
  flight.FlyTo(6000, [&](float) {
    areas.insert(flight.race->Level()->LastPieceBiome());
    ExpectMatchingNeighbors(flight.Pieces());
  });
  EXPECT_GE(areas.size(), 3u);
}

TEST(EndlessTrack, APieceReturnsOnlyAfterFiveOthers) {
  const EndlessFlight flight(allAreas);
  std::vector<std::string> names;  // names of all track pieces, in order
  float lastStart = 0;             // z in m at which the last of them begins
  flight.FlyTo(6000, [&](float) {
    for (const Ref<TrackPiece>& piece : flight.Pieces()) {
      const float start = PositionOf(*piece).z;
      const bool isNew = names.empty() || start > lastStart;
      if (!isNew) continue;
      names.push_back(piece->object->name);
      lastStart = start;
    }
  });
  constexpr size_t minSpacing = 5;
  ASSERT_GT(names.size(), minSpacing);
  for (size_t i = minSpacing; i < names.size(); ++i) {
    const auto piecesBefore = std::span(names).subspan(i - minSpacing, minSpacing);
    EXPECT_EQ(std::ranges::count(piecesBefore, names[i]), 0) << names[i] << " again at " << i;
  }
}

// Pieces are built in several frames. They mustn't be seen at the level's origin before they are put in their places.
TEST(EndlessTrack, PiecesAreBuiltInTheirPlaces) {
  const EndlessFlight flight(allAreas);
  for (float z = EndlessFlight::start; z < 2000; z += EndlessFlight::step) {
    GameEngine::PlayerCar()->object->Transform()->SetPosition({0, EndlessFlight::height, z});
    for (int frame = 0; frame < EndlessFlight::framesPerStep; ++frame) {
      world::Frames();
      for (const Ref<TrackPiece>& piece : SceneObject::AllInScenes<TrackPiece>()) {  // includes a piece that is still being built
        const bool isFirst = piece == flight.Pieces().front();
        EXPECT_TRUE(isFirst || PositionOf(*piece).z > 0) << piece->object->name;
      }
    }
  }
}

TEST(EndlessTrack, PushedObjectsRemainWhenTheirRoadIsRemoved) {
  const EndlessFlight flight("track_LA_FWY_desertFreewayEndless");
  const Ref<TrackPiece> first = flight.Pieces().front();
  const Ref<FilledWhenNear> place = SceneObject::Create("place", first->object)->Add<FilledWhenNear>();
  place->things = {{"Track/Lorry", {9, 0, 0}}};
  world::Frames();
  const Ref<SceneObject> lorry = place->object->Get<KovraEngine::CivilianCar>(Scope::Descendants)->object;
  // The player pushes the lorry along, so it is always 8 m ahead.
  const auto pushTo = [&](float z) { lorry->Transform()->SetPosition({0, EndlessFlight::height, z + 8}); };
  pushTo(EndlessFlight::start);
  flight.FlyTo(4000, [&](float z) { pushTo(z + EndlessFlight::step); });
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
  std::vector<int> checkpointPieces;  // numbers of the pieces that have a checkpoint
  constexpr int maxPieces = 1000;
  for (int number = 1; checkpointPieces.size() < 16 && number <= maxPieces; ++number) {
    const Ref<TrackPiece> piece = run.Track().AddTrackPiece("trackPiece_LA_DTN_straight_A");
    if (!piece->isDistanceModeCheckpoint) continue;
    checkpointPieces.push_back(number);
    const bool repairs = checkpointPieces.size() % 3 == 0;
    EXPECT_EQ(piece->isHealthRestoreCheckpoint, repairs) << checkpointPieces.size();
    EXPECT_EQ(piece->object->Get<DistanceCheckPoint>(Scope::Descendants, Inactive::Include)->spanners->IsSwitchedOn(), repairs)
        << "only gates that repair show spanners";
  }
  ASSERT_EQ(checkpointPieces.size(), 16u);
  const int earlyDistance = checkpointPieces[5] - checkpointPieces[0];   // pieces from the first checkpoint to the sixth
  const int lateDistance = checkpointPieces[15] - checkpointPieces[10];  // pieces from the eleventh to the sixteenth
  constexpr int minIncrease = 2;
  EXPECT_GT(lateDistance, earlyDistance + minIncrease) << testing::PrintToString(checkpointPieces);
}
