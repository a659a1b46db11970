// Drives every race of the sheets once with the AI. Takes some minutes, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRace.*'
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

// Prints the id, the level, the outcome, the duration, the distance, and the reason of a defeat.
static void PrintResult(const SheetRace& session, float duration) {
  std::cout << session.row.id << '\t' << session.row.level << '\t';
  std::cout << EnumNames<ENGINESTATE>::Of(session.race->EngineState()) << '\t' << duration << " s\t";
  std::cout << session.Player().TrackProgress() << " m\t";
  std::cout << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason()) << std::endl;
}

struct DISABLED_EveryRace : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRace, IsDrivenWithoutFallsAndStandstills) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SCOPED_TRACE(rules->id + " on " + rules->level);
  const world::CapturedLog log;
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartAndWait(SheetRace::RandomSeed()));

  std::vector<DrivingMonitor> monitors = DrivingMonitor::ForAllCars();
  const float duration = DriveToTheEnd(session, /*skill=*/{}, /*timeLimit=*/150, [&] {
    if (session.race->EngineState() != ENGINESTATE::running) return;
    for (DrivingMonitor& monitor : monitors) monitor.Update(Timers::GameDT());
  });
  PrintResult(session, duration);

  constexpr float maxStandstill = 3.5f;  // s; a stuck car respawns after 3 s
  for (const DrivingMonitor& monitor : monitors) monitor.ExpectSteadyDriving(maxStandstill);
  EXPECT_THAT(UnexpectedMessages(log), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRace, SheetRace::Numbers());
