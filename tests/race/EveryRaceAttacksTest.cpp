// Checks that players see attacks in time: the attacker, and for long enough the ring on the road where the shot will hit. A
// practised player drives every race of the sheets that has such attacks, in landscape and portrait format. Takes some seconds per
// race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceAttacks*'
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using Ring = KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace {
// What the player has seen of an attack so far.
struct Attack {
  float ringVisibleTime = 0;  // s of real time, since players also see the ring in slow motion; before and after the shot
  bool isFired = false;
  bool isShotSeen = false;  // the missile was in the picture when it was fired

  void Update(const Ring& ring, const Camera& camera) {
    if (IsInPicture(camera, PositionOf(ring))) ringVisibleTime += Clock::realDelta;
    const Ref<SceneObject> missile = ring.TrackedObject();
    if (!missile || isFired) return;
    isFired = true;
    isShotSeen = IsInPicture(camera, missile->Transform()->Position());
  }
};

// Follows all attacks of a race, and counts those that players notice too late.
struct AttackStatistics {
  int shots = 0;
  int unseenShots = 0;
  int lateRings = 0;

  void Update(const GameEngine& race) {
    std::set<const Ring*> activeRings;
    for (const Ref<Ring>& ring : SceneObject::AllInScenes<Ring>()) {
      if (!ring->object->IsActive() || ring->CurrentState() == Ring::State::Discarded) continue;
      activeRings.insert(ring.Get());
      attacks[ring.Get()].Update(*ring, *race.Camera()->Camera());
    }
    const auto isOver = [&](const auto& entry) { return !activeRings.contains(entry.first); };
    for (const auto& entry : attacks)
      if (isOver(entry) && entry.second.isFired) Count(entry.second);
    std::erase_if(attacks, isOver);
  }
  void Cancel() { attacks.clear(); }

 private:
  void Count(const Attack& attack) {
    constexpr float minVisibleTime = .8f;  // s that a player needs to see the ring and change lanes
    ++shots;
    if (!attack.isShotSeen) ++unseenShots;
    if (attack.ringVisibleTime < minVisibleTime) ++lateRings;
  }

  std::map<const Ring*, Attack> attacks;  // attacks that aren't over, by their rings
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
            << attacks.unseenShots << " fired out of the picture\t" << attacks.lateRings << " rings seen too late" << std::endl;
  EXPECT_LE(attacks.unseenShots, attacks.shots / 3);  // a tank that was overtaken fires from behind the camera
  EXPECT_LE(attacks.lateRings, attacks.shots / 10);   // with fewer than ten shots, no ring may be late
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceAttacks,
    testing::Combine(SheetRace::Numbers(), testing::Values(ScreenFormat::Landscape, ScreenFormat::Portrait)));
