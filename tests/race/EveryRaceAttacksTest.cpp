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
struct Attack {
  float markVisibleTime = 0;  // time in s for which the mark was in the picture, before and after the shot
  bool isFired = false;
  bool isFiringSeen = false;

  void Update(const Mark& mark, const Camera& camera) {
    if (IsInPicture(camera, PositionOf(mark))) markVisibleTime += 1 / 60.f;  // real time, since players also see it in slow motion
    const Ref<SceneObject> missile = mark.TrackedObject();
    if (!missile || isFired) return;
    isFired = true;
    isFiringSeen = IsInPicture(camera, missile->Transform()->Position());
  }
};

// Follows all attacks of a race, and counts those that players notice too late.
struct AttackStatistics {
  int shots = 0;
  int unseenShots = 0;
  int lateMarks = 0;

  void Update(const GameEngine& race) {
    std::set<Mark*> activeMarks;
    for (const Ref<Mark>& mark : SceneObject::AllInScenes<Mark>()) {
      if (!mark->object->IsActive() || mark->CurrentState() == Mark::State::Discarded) continue;
      activeMarks.insert(mark.Get());
      attacks[mark.Get()].Update(*mark, *race.Camera()->Camera());
    }
    for (auto it = attacks.begin(); it != attacks.end();) {
      const auto& [mark, attack] = *it;
      const bool isOver = !activeMarks.contains(mark);
      if (isOver && attack.isFired) Count(attack);
      it = isOver ? attacks.erase(it) : std::next(it);
    }
  }
  void Cancel() { attacks.clear(); }

 private:
  void Count(const Attack& attack) {
    constexpr float minVisibleTime = .8f;  // s that a player needs to see the mark and change lanes
    ++shots;
    if (!attack.isFiringSeen) ++unseenShots;
    if (attack.markVisibleTime < minVisibleTime) ++lateMarks;
  }

  std::map<Mark*, Attack> attacks;  // attacks that aren't over, by the mark that announces them
};
}  // namespace

struct DISABLED_EveryRaceAttacks : testing::TestWithParam<std::tuple<int, ScreenFormat>> {};

TEST_P(DISABLED_EveryRaceAttacks, AreSeenInTime) {
  const auto [number, format] = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SetScreenFormat(format);
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  AttackStatistics attacks;
  DriveToTheEnd(session, practised, /*timeLimit=*/90, [&] {
    if (session.race->EngineState() == ENGINESTATE::running) attacks.Update(*session.race);
    else attacks.Cancel();  // the race cancels its attacks, too
  });
  if (attacks.shots == 0) return;
  std::cout << "attacks\t" << session.row.id << '\t' << EnumNames<ScreenFormat>::Of(format) << '\t' << attacks.shots << " shots\t"
            << attacks.unseenShots << " fired out of the picture\t" << attacks.lateMarks << " marks seen too late" << std::endl;
  EXPECT_LE(attacks.unseenShots, attacks.shots / 3);  // a tank that was overtaken fires from behind the camera
  EXPECT_LE(attacks.lateMarks, attacks.shots / 10);   // with fewer than ten shots, no mark may be late
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceAttacks,
    testing::Combine(SheetRace::Numbers(), testing::Values(ScreenFormat::Landscape, ScreenFormat::Portrait)));
