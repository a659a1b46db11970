// Drives every race of the sheets once with the AI. Takes some minutes, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRace.*'
// EveryRaceByHand does the same with a clumsy player at the keys, and checks that nothing holds up the car for long.
// Each run has another random seed, and so other rivals and other endless roads. To compare two runs, give both the same seed, as
// in --gtest_random_seed=7. Each race is then the same, whichever races ran before it.
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"

using namespace engine;
using namespace KovraEngine;

// Returns the warnings and errors of a race that point to a fault.
static std::set<std::string> UnexpectedMessages(const world::CapturedLog& log) {
  // The last message is expected, since all rivals drive equally strong cars.
  const char* const expectedMessages[] = {"GA DIMENSION", "Defaulting to unified stats", "No cars are valid for set"};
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
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  DRace& rules = *races[size_t(GetParam())];
  SCOPED_TRACE(rules.id + " on " + rules.level);
  world::CapturedLog log;
  SheetRace whole(rules);
  ASSERT_TRUE(whole.StartAndWait(3 + testing::UnitTest::GetInstance()->random_seed()));

  std::vector<DrivingMonitor> monitors{{&whole.Player()}};
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) monitors.push_back({rival});
  constexpr float step = 1 / 60.f, maxTime = 150;  // s
  float time = 0;
  for (; time < maxTime; time += step) {
    const ENGINESTATE state = whole.race->EngineState();
    if (state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel) break;
    if (rules.requiredTakedowns > 0) whole.Hunt();
    whole.BrakeIfAsked();
    world::Frames(1, step);
    if (state == ENGINESTATE::running)
      for (DrivingMonitor& monitor : monitors) monitor.Update(step * Clock::scale);
  }
  std::cout << rules.id << '\t' << rules.level << '\t' << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << time
            << " s\t" << whole.Player().TrackProgress() << " m\t" << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason())
            << std::endl;
  constexpr float maxStandstill = 3.5f;  // s; a stuck car respawns after 3 s
  for (size_t i = 0; i < monitors.size(); ++i) monitors[i].ExpectSteadyDriving(i, maxStandstill);
  EXPECT_THAT(UnexpectedMessages(log), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRace, SheetRace::Numbers());

struct DISABLED_EveryRaceByHand : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceByHand, IsDrivenWithoutBeingHeldUp) {
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  SheetRace whole(*races[size_t(GetParam())]);
  whole.carLevel = 3;
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  constexpr float maxTime = 150;  // s
  constexpr float startTime = 5;  // s that the car needs to gain speed
  constexpr float slowSpeed = 6;  // m/s
  float slowSince = 0;            // s of the race
  float longestHoldUp = 0;        // s
  std::string holdUpPosition;
  DriveToTheEnd(whole, clumsy, maxTime, [&] {
    const float time = whole.race->TimeElapsed();
    if (whole.race->EngineState() != ENGINESTATE::running) return;
    if (time <= startTime || whole.Player().Handling()->VelocityMagnitude() >= slowSpeed) slowSince = time;
    if (time - slowSince <= longestHoldUp) return;
    longestHoldUp = time - slowSince;
    holdUpPosition = PieceUnder(whole.Player());
  });
  EXPECT_LT(longestHoldUp, 2.5f) << whole.row.id << " on " << holdUpPosition;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceByHand, SheetRace::Numbers());
