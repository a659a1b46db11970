// The results of races: goals, reasons for a defeat, versus. See ChallengeResultsTest.cpp for daily challenges.
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/GameEngine.h"
#include "tests/ui/results/ResultsScreen.h"

using namespace engine;

namespace {

// The defeat has to cancel earnings that exist: the fixture's statistics would pay 120 cash, and
// their "Drift" row must be missing as well. Six racers is the default, hence 05/06.
TEST_F(ResultsScreen, ALostRacePaysNothingAndCanBeRetried) {
  ShowResults({.place = 5});
  world::Play(allAnimations);
  EXPECT_EQ(module->EarnedCashTotal(), 0);
  EXPECT_THAT(AllTexts(),
      testing::AllOf(testing::HasSubstr("You Lost"), testing::HasSubstr("05/06"), testing::Not(testing::HasSubstr("Drift"))));
  EXPECT_TRUE(Part("ButtonRetry")->IsActive());
}

TEST_F(ResultsScreen, AWonMissionCannotBeRetried) {
  ShowResults({.isWon = true});
  EXPECT_FALSE(Part("ButtonRetry")->IsActive());
}

TEST_F(ResultsScreen, AWinListsTheFirstFourDrivers) {
  ShowResults({.isWon = true, .racers = 6});
  world::Play(allAnimations);
  // Rivals are numbered by place minus one. The player takes first place, and so replaces Rival0;
  // the list goes on with Rival1 in second place and stops after four of the six racers.
  EXPECT_EQ(Shown(Part("Leaderboard")),
      "Results | 01 black | face/1 | YOU black | <b>JOHN COOPER WORKS</b> Mini black | 01:00.00 black | "
      "02 | face/1 | Rival1 | <b>JOHN COOPER WORKS</b> Mini | 01:01.00 | "
      "03 | face/1 | Rival2 | <b>JOHN COOPER WORKS</b> Mini | 01:02.00 | "
      "04 | face/1 | Rival3 | <b>JOHN COOPER WORKS</b> Mini | 01:03.00");
  EXPECT_THAT(Shown(module->object),
      testing::StartsWith("Victory yellow | Position | 01/06 | icon/check green | Your time | 01:00.00 green | Results"));
}

TEST_F(ResultsScreen, TheRaceStaysVisibleBehindADarkenedBackground) {
  // With the race screen open, EndRace is enough and the results open by themselves. `module`
  // stays empty this way, so Part() can't be used here; the screen comes from UIScreenManager
  // instead.
  Go(UIScreenType::Game);
  EndRace({});
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }));
  world::Play(1);
  EXPECT_TRUE(UIScreenManager::GetScreen(UIScreenType::Game));
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_GT(screen->FindDescendant("Background")->Get<CanvasGroup>()->Alpha(), .5f);
}

// ---- goals. In each race, the player takes down two cars, stays in the air for 13.996 s, and drives for a minute.

struct RaceGoals : ResultsScreen {
  // As a member of the derived struct, it is destroyed before the members of ResultsScreen.
  DRace run;  // a race without goals; the results refer to it, so tests close the results before the race is destroyed

  // Set the goals in `run` before calling this. A test may call it repeatedly: each call registers
  // two takedowns again, and Takedowns expects 2/3 every time, so no count may carry over.
  std::string ResultsAfter(const Outcome& outcome) {
    ChooseRace(run, race->gameMode);
    for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
    // Rounding would turn this value into 14.00, truncation into 13.99.
    stats.SetStat(Data_Gameplay::StatsTracking().AirTime(), 13.996f);
    ShowResults(outcome);
    world::Play(allAnimations);
    // Has to be read before Close(), which destroys the screen that Part() searches.
    const std::string results = Shown(Part("ResultsContainer"));
    Close();
    return results;
  }
  std::string AfterWin() { return ResultsAfter({.isWon = true, .racers = 1}); }
  // Still first place, but lost: EndRace takes the result from isWon and doesn't derive it from
  // the goals.
  std::string AfterDefeat() { return ResultsAfter({.racers = 1}); }
  std::string AfterWreck(int racers = 1) { return ResultsAfter({.racers = racers, .isWreck = true}); }
};

TEST_F(RaceGoals, Position) {
  run.requiredPlacement = 1;
  // The place is 1 by default and would meet the goal, but a wreck overrides it.
  EXPECT_EQ(AfterWreck(/*racers=*/4), "Position | DNF red | icon/close red | Your time | DNF red");
}

TEST_F(RaceGoals, TimeLimit) {
  run.timeLimit = 90;
  EXPECT_EQ(AfterWin(), "Your time | 01:00.00 green | Target time | 01:30.00 | icon/check green");
  EXPECT_EQ(AfterDefeat(), "Your time | DNF red | Target time | 01:30.00 | icon/close red");
  // A wreck keeps the driven time and puts DNF in the target's row; the defeat above does the
  // reverse.
  EXPECT_EQ(AfterWreck(), "Your time | 01:00.00 red | Target time | DNF red | icon/close red");
}

TEST_F(RaceGoals, AWinNeverShowsMoreThanTheTimeLimit) {
  run.timeLimit = 59.9f;
  // The minute driven is longer than the limit of 59.9 s, so the limit is shown in its place.
  EXPECT_EQ(AfterWin(), "Your time | 00:59.90 green | Target time | 00:59.90 | icon/check green");
}

TEST_F(RaceGoals, AirTimeIsTruncated) {
  run.requiredAirTime = 12.5f;
  // With this goal, "Your time" is the time in the air, not the minute driven.
  EXPECT_EQ(AfterWin(), "Your time | 13.99 green | Target time | 12.50 | icon/check green");
  EXPECT_EQ(AfterDefeat(), "Your time | 13.99 red | Target time | 12.50");
  EXPECT_EQ(AfterWreck(), "Your time | 13.99 red | Target time | DNF red | icon/close red");
}

TEST_F(RaceGoals, Takedowns) {
  run.requiredTakedowns = 3;
  // The check mark follows the result of the race, not the count of 2 out of 3.
  EXPECT_EQ(AfterWin(), "Your time | 01:00.00 | Takedowns | 2/3 | icon/check green");
  EXPECT_EQ(AfterDefeat(), "Your time | 01:00.00 | Takedowns | 2/3 | icon/close red");
  EXPECT_EQ(AfterWreck(), "Your time | 01:00.00 red | Takedowns | DNF red | icon/close red");
}

TEST_F(RaceGoals, Survival) {  // only lost by a wreck
  run.raceMode = DRace::eRaceMode::Survival;
  EXPECT_EQ(AfterWin(), "Your time | 01:00.00 | Survival | Survived green | icon/check green");
  EXPECT_EQ(AfterWreck(), "Your time | 01:00.00 | Survival | Lost red | icon/close red");
}

// The race's clock continues while the car is shown at the finish.
TEST_F(RaceGoals, AWonRaceStaysWonWhenItsTimeRunsOut) {
  run.requiredAirTime = 12;
  run.timeLimit = 75;
  const Ref<GameEngine> runningRace = SceneObject::Create("race")->Add<GameEngine>();
  runningRace->SetEnabled(false);
  GameEngine::currentRace = &run;
  // The clock is now at 76 s, past the limit of 75 s, although the race is reported as won.
  runningRace->OverrideTimeElapsed(run.timeLimit + 1);
  EXPECT_EQ(AfterWin(), "Your time | 13.99 green | Target time | 12.00 | icon/check green");
  // `run` ends with the test, so the static pointer must not outlive it.
  GameEngine::currentRace = nullptr;
}

// ---- why a race was lost

TEST_F(RaceGoals, TooMuchDamageIsGivenAsTheReason) {
  run.damageLimit = .1f;
  // ResultsAfter can't be used here: the damage must be registered between the choice of the race
  // and its results.
  ChooseRace(run, race->gameMode);
  LevelGoalCheck::AddPlayerDamage(20);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
  ShowResults({.place = 5});
  EXPECT_THAT(AllTexts(), testing::HasSubstr("Car took too much damage"));
  Close();
}

TEST_F(RaceGoals, APlaceTooFarBehindIsGivenAsTheReason) {
  run.requiredPlacement = 1;
  ChooseRace(run, race->gameMode);
  // Fifth place at a node misses the required first place, which fails the race before its finish.
  LevelGoalCheck::ReachedNode(/*placementAtNode=*/5);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
  ShowResults({.place = 5});
  EXPECT_THAT(AllTexts(), testing::HasSubstr("Did not place high enough"));
  Close();
}

// ---- versus

TEST_F(ResultsScreen, VersusResultsDependOnTheFinishingPosition) {
  // Only first place is passed as won. The second, third and fourth are all passed as not won, yet
  // their titles differ, so isWon alone can't decide the title.
  const struct {
    int place;
    int change;  // of the player's points
    const char* title;
    const char* shownPlace;
    const char* shownChange;
  } finishes[] = {
      {.place = 1, .change = 30, .title = "Victory", .shownPlace = "1st", .shownChange = "+30"},
      {.place = 2, .change = 10, .title = "Results", .shownPlace = "2nd", .shownChange = "+10"},
      {.place = 3, .change = 0, .title = "Results", .shownPlace = "3rd", .shownChange = "0"},
      {.place = 4, .change = -20, .title = "You Lost", .shownPlace = "4th", .shownChange = "-20"},
  };
  const auto versus = ChooseVersus();
  for (auto& finish : finishes) {
    SCOPED_TRACE(finish.shownPlace);
    versus->UpdateRaceEndVersusData(Value::Map{{"change", finish.change}});
    ShowResults({.place = finish.place, .isWon = finish.place == 1, .racers = 4});
    world::Play(allAnimations);
    EXPECT_EQ(TextOf(ScreenObject(), "OutcomeTitle"), finish.title);
    EXPECT_EQ(ResultText("RaceResultPosition"), finish.shownPlace);
    EXPECT_EQ(ResultText("RaceResultVersusPoints"), finish.shownChange);
    // The next ShowResults replaces `module`, after which this screen could no longer be closed.
    Close();
  }
}

TEST_F(ResultsScreen, AWreckIsLastInVersus) {
  ChooseVersus();
  // The player is placed second of four, but the wreck moves them to the end of the leaderboard.
  ShowResults({.place = 2, .racers = 4, .isWreck = true});
  world::Play(allAnimations);
  EXPECT_EQ(Shown(Part("ResultsContainer")), "Position | DNF red | icon/close red | Respect | 0 red | coin/respect");
  EXPECT_THAT(Shown(Part("Leaderboard")), testing::EndsWith("YOU black | <b>JOHN COOPER WORKS</b> Mini black | DNF black"));
}

}  // namespace
