// Drives each kind of track piece repeatedly with four AI cars. Takes some minutes, so it runs only on request:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryPiece*'       one kind: '*EveryPiece*/fork_*'
#include "content/tracks/PieceTemplates.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/ViewChecks.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

struct DISABLED_EveryPiece : testing::TestWithParam<std::tuple<int, int>> {};

TEST_P(DISABLED_EveryPiece, IsDrivenWithoutFallsAndStandstills) {
  const auto shape = content::Shape(std::get<0>(GetParam()));
  const content::Area area = content::Areas().at(size_t(std::get<1>(GetParam()))).area;
  if (!content::CanBeIn(area, shape)) return;
  WholeRace whole;
  const content::AreaInfo& info = content::InfoOf(area);
  whole.rules.level = std::string("track_") + info.region + "_" + info.code + "_Endless";
  for (int i = 0; i < content::VariantsOf(shape); ++i) {
    TrackManager::overrideTrackPieces.push_back(content::PieceName(area, shape, i));
    if (!content::CanFollow(shape, shape))
      TrackManager::overrideTrackPieces.push_back(content::PieceName(area, content::Shape::Straight, i));
  }
  whole.Start();
  std::vector<DrivingMonitor> watched{{&whole.Player()}};
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) watched.push_back({rival});
  constexpr float step = 1 / 60.f, longest = 60;  // s
  for (float time = 0; time < longest && whole.race->EngineState() == ENGINESTATE::running; time += step) {
    world::Frames(1, step);
    for (DrivingMonitor& each : watched) each.Update(step * Clock::scale);
  }
  for (size_t i = 0; i < watched.size(); ++i) watched[i].ExpectSteadyDriving(i, 2);
}

INSTANTIATE_TEST_SUITE_P(Of, DISABLED_EveryPiece,
    testing::Combine(testing::Range(0, int(content::Shape::Count)), testing::Range(0, 12)), [](const auto& info) {
      const content::AreaInfo& area = content::Areas().at(size_t(std::get<1>(info.param)));
      return std::string(content::NameOf(content::Shape(std::get<0>(info.param)))) + "_" + area.code;
    });
