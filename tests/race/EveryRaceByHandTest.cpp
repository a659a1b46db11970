// A clumsy player drives every race of the sheets with the arrow keys. Checks that nothing holds up the car for long. Takes some
// minutes, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceByHand*'
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"

using namespace engine;

namespace {
// The longest time in a race for which the player's car was slow without a break.
class LongestHoldUp {
 public:
  float duration = 0;  // s
  std::string place;   // where it ended

  // Call this in each frame while the race runs.
  void Update(const WholeRace& session) {
    constexpr float startTime = 5;  // s that the car needs to gain speed at the start
    constexpr float slowSpeed = 6;  // m/s
    const float time = session.race->TimeElapsed();
    const bool isSlow = time > startTime && session.Player().Handling()->VelocityMagnitude() < slowSpeed;
    if (!isSlow) lastFastTime = time;
    if (time - lastFastTime <= duration) return;
    duration = time - lastFastTime;
    place = PlaceOf(session.Player());
  }

 private:
  float lastFastTime = 0;  // s of the race
};
}  // namespace

struct DISABLED_EveryRaceByHand : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceByHand, IsDrivenWithoutBeingHeldUp) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  session.carLevel = 3;  // clumsy players have weaker cars than others
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  LongestHoldUp holdUp;
  DriveToTheEnd(session, clumsy, /*timeLimit=*/150, [&] {
    if (session.race->EngineState() == ENGINESTATE::running) holdUp.Update(session);
  });
  EXPECT_LT(holdUp.duration, 2.5f) << rules->id << " on " << holdUp.place;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceByHand, SheetRace::Numbers());
