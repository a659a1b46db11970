// Drives each kind of track piece repeatedly with four AI cars. Takes some minutes, so it runs only on request:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryPiece*'
// The filter '*EveryPiece*/fork_*' selects a single kind of piece.
#include "tests/race/DrivingMonitor.h"
#include "tests/race/PieceRace.h"

using namespace engine;
using namespace KovraEngine;

// The parameters are a kind of piece, such as a fork, and an area, such as the river.
struct DISABLED_EveryPiece : testing::TestWithParam<std::tuple<content::Shape, content::Area>> {};

TEST_P(DISABLED_EveryPiece, IsDrivenWithoutFallsAndStandstills) {
  const auto [shape, area] = GetParam();
  if (!content::CanBeIn(area, shape)) GTEST_SKIP();
  WholeRace session;
  session.rules.level = EndlessLevelOf(area);
  for (int variant = 1; variant <= content::VariantsOf(shape); ++variant)
    TrackManager::overrideTrackPieces.push_back(content::PieceName(area, shape, variant));  // the road repeats these pieces
  session.Start();

  constexpr float step = 1 / 60.f;  // s
  constexpr float maxTime = 60;     // s
  std::vector<DrivingMonitor> monitors = DrivingMonitor::ForAllCars();
  for (float time = 0; time < maxTime && session.race->EngineState() == ENGINESTATE::running; time += step) {
    world::Frames(1, step);
    for (DrivingMonitor& monitor : monitors) monitor.Update(step * Clock::scale);
  }
  for (const DrivingMonitor& monitor : monitors) monitor.ExpectSteadyDriving(/*maxStandstill=*/2);
}

static std::vector<content::Shape> AllShapes() {
  std::vector<content::Shape> shapes;
  for (int i = 0; i < int(content::Shape::Count); ++i) shapes.push_back(content::Shape(i));
  return shapes;
}

static std::vector<content::Area> AllAreas() {
  std::vector<content::Area> areas;
  for (const content::AreaInfo& info : content::Areas()) areas.push_back(info.area);
  return areas;
}

// Returns the end of a test's name, such as "fork_RVR".
static std::string CaseName(const testing::TestParamInfo<std::tuple<content::Shape, content::Area>>& info) {
  const auto [shape, area] = info.param;
  return std::string(content::NameOf(shape)) + "_" + content::InfoOf(area).code;
}

INSTANTIATE_TEST_SUITE_P(
    OfTheRoads, DISABLED_EveryPiece, testing::Combine(testing::ValuesIn(AllShapes()), testing::ValuesIn(AllAreas())), CaseName);
