// The races of the stories, in the cars that a player has by then.
#include <fstream>
#include <sstream>
#include "tests/race/SheetRace.h"

using namespace engine;

// VEXA_ROAD_RACES: what LongWay has printed; its lines "story" are driven by the computer, which boosts, but neither dodges nor takes short cuts.
struct DISABLED_Stories : testing::TestWithParam<int> {};

TEST_P(DISABLED_Stories, CanBeWon) {
  // A std::ifstream can't be given the null pointer that getenv returns for an unset variable,
  // hence the second branch.
  std::ifstream lines(getenv("VEXA_ROAD_RACES") ? getenv("VEXA_ROAD_RACES") : "");
  ASSERT_TRUE(lines) << "VEXA_ROAD_RACES must name what LongWay has printed";
  // Starts at -1 so that the first story line makes it 0, the first parameter. The loop stops as
  // soon as the number matches, which leaves that story in line.
  int number = -1;
  std::string line;
  while (number < GetParam() && std::getline(lines, line)) number += line.starts_with("    story\t");
  // There are more parameters than stories may need. Those beyond the last story end here without
  // a failure.
  if (number < GetParam()) return;
  std::istringstream words(line.substr(line.find('\t') + 1));
  std::string id, car;
  float difficulty;
  int level;
  words >> id >> difficulty >> car >> level;

  world::Logged log;
  DRace& rules = SheetRace::Named(id);
  SheetRace whole(rules);
  whole.car = "Car=" + car;
  whole.carLevel = level;
  whole.difficulty = difficulty;
  whole.FitRivalsToCar();
  // GoogleTest's random seed varies the argument between shuffled runs; without shuffling it is 0,
  // which gives 3.
  ASSERT_TRUE(whole.StartToRun(3 + testing::UnitTest::GetInstance()->random_seed()));
  constexpr float step = 1 / 60.f, longest = 200;  // s
  float time = 0;
  for (ENGINESTATE state;
       time < longest && (state = whole.race->EngineState()) != ENGINESTATE::wonLevel && state != ENGINESTATE::lostLevel;
       time += step) {
    // Death doesn't end this loop. It answers with RaceExtenderReject and goes on until the race
    // is won or lost, or 200 s have passed.
    if (state == ENGINESTATE::playerDied) whole.race->RaceExtenderReject();
    if (rules.requiredTakedowns > 0) whole.Hunt();
    else if (state == ENGINESTATE::running && whole.Player().Handling()->BoostMeter() > .6f)
      whole.Player().Handling()->TriggerBoost();  // as people do
    world::Frames(1, step);
  }
  int place = 0, cars = 0;
  whole.race->CarManager()->GetPlayerRacePosition(place, cars);
  std::ostringstream how;
  how << id << '\t' << rules.level << '\t' << KovraEngine::Vehicles::VehicleDescriptor(rules.carOverride).CarData()->id << ' '
      << rules.IdealPI << '\t' << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << time << " s\t"
      << whole.Player().TrackProgress() << " m\tplace " << place << " of " << cars << "\ttakedowns "
      << LevelGoalCheck::NumTakedowns() << " of " << rules.requiredTakedowns << "\tlimit " << rules.timeLimit << '\t'
      << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason());
  std::cout << how.str() << std::endl;
  // A race that is still undecided after 200 s fails too. The line above is printed in either
  // case, so results can be compared across stories.
  EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::wonLevel) << how.str();
}

// The end of the range is exclusive, so the parameters are 0 to 199. Because of the prefix
// DISABLED_, they run only with --gtest_also_run_disabled_tests.
INSTANTIATE_TEST_SUITE_P(OfTheLongWay, DISABLED_Stories, testing::Range(0, 200));
