// Drives every race of the sheets once with the AI. Takes some minutes, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRace.*'
// EveryRaceByHand does the same with a clumsy player at the keys, and checks that nothing holds up the car for long.
// Each run has another random seed, and so other rivals and other endless roads. To compare two runs, give both the same seed, as
// in --gtest_random_seed=7. Each race is then the same, whichever races ran before it.
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/DrivingMonitor.h"

using namespace engine;
using namespace KovraEngine;

// Returns the warnings and errors of a race that point to a fault.
static std::set<std::string> UnexpectedMessages(const world::CapturedLog& log) {
  const char* const expectedMessages[] = {
      "Defaulting to unified stats",  // some rivals' cars have no upgrades
      "No cars are valid for set",    // some sets of opponents have no car for the race's PI, and use any of theirs
  };
  std::set<std::string> unexpected;
  for (const std::string& line : log.lines) {
    const bool isMessage = line.starts_with("warning") || line.starts_with("error");
    const auto isPart = [&](const char* expected) { return line.find(expected) != line.npos; };
    if (isMessage && std::ranges::none_of(expectedMessages, isPart)) unexpected.insert(line);
  }
  return unexpected;
}

struct DISABLED_EveryRace : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRace, IsDrivenWithoutFallsAndStandstills) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SCOPED_TRACE(rules->id + " on " + rules->level);
  world::CapturedLog log;
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartAndWait(SheetRace::RandomSeed()));

  std::vector<DrivingMonitor> monitors = DrivingMonitor::ForAllCars();
  const float time = DriveToTheEnd(session, /*skill=*/{}, /*timeLimit=*/150, [&] {
    if (session.race->EngineState() != ENGINESTATE::running) return;
    const float gameTime = Clock::scale / 60;  // s of this frame; slow motion shortens it
    for (DrivingMonitor& monitor : monitors) monitor.Update(gameTime);
  });
  // The columns: id, level, outcome, duration, distance, and the reason of a defeat.
  std::cout << rules->id << '\t' << rules->level << '\t' << EnumNames<ENGINESTATE>::Of(session.race->EngineState()) << '\t' << time
            << " s\t" << session.Player().TrackProgress() << " m\t" << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason())
            << std::endl;
  constexpr float maxStandstill = 3.5f;  // s; a stuck car respawns after 3 s
  for (const DrivingMonitor& monitor : monitors) monitor.ExpectSteadyDriving(maxStandstill);
  EXPECT_THAT(UnexpectedMessages(log), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRace, SheetRace::Numbers());

struct DISABLED_EveryRaceByHand : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceByHand, IsDrivenWithoutBeingHeldUp) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  session.carLevel = 3;  // below the usual 5, since clumsy players have weaker cars
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  constexpr float maxTime = 150;  // s
  constexpr float startTime = 5;  // s that the car needs to gain speed
  constexpr float slowSpeed = 6;  // m/s
  float lastFastTime = 0;         // race time in s at which the car was last fast
  float longestHoldUp = 0;        // s
  std::string holdUpPosition;
  DriveToTheEnd(session, clumsy, maxTime, [&] {
    const float time = session.race->TimeElapsed();
    if (session.race->EngineState() != ENGINESTATE::running) return;
    const bool isSlow = time > startTime && session.Player().Handling()->VelocityMagnitude() < slowSpeed;
    if (!isSlow) lastFastTime = time;
    if (time - lastFastTime <= longestHoldUp) return;
    longestHoldUp = time - lastFastTime;
    holdUpPosition = PlaceOf(session.Player());
  });
  EXPECT_LT(longestHoldUp, 2.5f) << session.row.id << " on " << holdUpPosition;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceByHand, SheetRace::Numbers());
