// Checks that players see attacks in time: the attacker, and for long enough the mark on the road where the shot will hit. A
// practised player drives every race of the sheets that has such attacks, in landscape and portrait format. Takes some seconds per
// race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceAttacks*'
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using Mark = KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace {
struct Shot {
  float markVisibleTime = 0;  // s, before and after the shot
  bool isFired = false;
  bool isFiringSeen = false;
};
}  // namespace

struct DISABLED_EveryRaceAttacks : testing::TestWithParam<std::tuple<int, bool>> {};

TEST_P(DISABLED_EveryRaceAttacks, AreSeenInTime) {
  const auto [number, isUpright] = GetParam();
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (number >= int(races.size())) return;
  SetScreenFormat(isUpright);
  SheetRace whole(*races[size_t(number)]);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());

  constexpr float minVisibleTime = .8f;  // s needed to see the mark and change lanes
  int shots = 0, unseenShots = 0, lateMarks = 0;
  std::map<Mark*, Shot> pending;
  DriveToTheEnd(whole, practised, 90, [&] {
    if (whole.race->EngineState() != ENGINESTATE::running) return pending.clear();  // pending attacks are cancelled
    const Camera& camera = *whole.race->Camera()->Camera();
    std::map<Mark*, Shot> current;
    for (const Ref<Mark>& mark : SceneObject::AllInScenes<Mark>()) {
      if (!mark->object->IsActive() || mark->CurrentState() == Mark::State::Discarded) continue;
      Shot& shot = current[mark.Get()];
      shot = pending[mark.Get()];
      if (IsInPicture(camera, PositionOf(*mark))) shot.markVisibleTime += 1 / 60.f;
      const Ref<SceneObject> missile = mark->TrackedObject();
      if (!missile || shot.isFired) continue;
      shot.isFired = true;
      shot.isFiringSeen = IsInPicture(camera, missile->Transform()->Position());
    }
    for (const auto& [mark, shot] : pending) {
      if (current.contains(mark) || !shot.isFired) continue;
      ++shots;
      if (!shot.isFiringSeen) ++unseenShots;
      if (shot.markVisibleTime < minVisibleTime) ++lateMarks;
    }
    pending = std::move(current);
  });
  if (!shots) return;
  std::cout << "attacks\t" << whole.row.id << (isUpright ? "\tupright\t" : "\twide\t") << shots << " shots\t" << unseenShots
            << " fired out of the picture\t" << lateMarks << " marks seen too late" << std::endl;
  EXPECT_LE(unseenShots, shots / 3);  // a tank that was overtaken fires from behind the camera
  EXPECT_LE(lateMarks, shots / 10);
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceAttacks, testing::Combine(SheetRace::Numbers(), testing::Bool()));
