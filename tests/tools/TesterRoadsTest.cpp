// Roads that the track tester builds from single pieces.
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "tests/World.h"
#include "tests/tools/ShortRace.h"
#include "tools/tester/EngineTestController.h"

using namespace engine;
using namespace KovraEngine;

namespace {
const std::vector<std::string> chosenPieces{"trackPiece_LA_DTN_S_A", "trackPiece_SI_ICE_bendLeft_B"};

// Starts a race on a generated road, and returns the names of its pieces after the first one, on which all races begin.
std::vector<std::string> PiecesOf(Shared<EngineTestProfile> profile) {
  world::CapturedLog log;
  Ref<EngineTestController> tester = world::Make<EngineTestController>();
  profile->level.pieces = chosenPieces;
  profile->rivals.count = 2;
  profile->gameplay.skipIntro = true;
  EXPECT_TRUE(world::Finish(tester->StartRaceAsync(profile)));
  EXPECT_TRUE(tester->RaceLoaded()) << tester->LogOutput();
  EXPECT_FALSE(log.Has("error: ")) << tester->LogOutput();
  std::vector<std::string> names;
  if (!tester->RaceLoaded()) return names;
  for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) names.push_back(piece->object->name);
  names.erase(names.begin());
  EXPECT_FALSE(names.empty()) << "the road has a single piece";
  tester->StopRace();
  return names;
}
Shared<EngineTestProfile> GeneratedRoad(EngineTestProfile::Road road) {
  auto profile = ShortRace();
  profile->level.mode = EngineTestProfile::LevelMode::Level;
  profile->level.road = road;
  return profile;
}
}  // namespace

TEST(Tester, RepeatsAnyPieceOfRoad) {
  auto profile = ShortRace();
  profile->level.trackPieceTemplate = chosenPieces[0];  // a piece on which races normally don't begin
  EXPECT_THAT(PiecesOf(profile), testing::Each(chosenPieces[0]));
}

TEST(Tester, BuildsRoadsFromSelectedPiecesInTurn) {
  const std::vector<std::string> names = PiecesOf(GeneratedRoad(EngineTestProfile::Road::InTurn));
  for (size_t i = 0; i < names.size(); ++i) EXPECT_EQ(names[i], chosenPieces[i % 2]);
}

TEST(Tester, BuildsRoadsFromSelectedPiecesAtRandom) {
  const std::vector<std::string> names = PiecesOf(GeneratedRoad(EngineTestProfile::Road::Drawn));
  EXPECT_THAT(names, testing::Each(testing::AnyOf(chosenPieces[0], chosenPieces[1])));
}

TEST(Tester, BuildsRoadsOfTenRandomPieces) {
  const size_t pieceCount = PiecesOf(GeneratedRoad(EngineTestProfile::Road::Ten)).size() + 1;  // + 1 for the first piece
  EXPECT_GE(pieceCount, 10u);
}
