// The results of each kind of race.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/ui/results/ResultsScreen.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

TEST_F(ResultsScreen, ALostRacePaysNothingAndCanBeRetried) {
  ShowResults({.place = 5});
  world::Play(4);
  EXPECT_EQ(module->EarnedCashTotal(), 0);
  EXPECT_THAT(AllTexts(),
      testing::AllOf(testing::HasSubstr("You Lost"), testing::HasSubstr("05/06"), testing::Not(testing::HasSubstr("Drift"))));
  EXPECT_TRUE(Part("ButtonRetry")->IsActive());
}

TEST_F(ResultsScreen, AWinListsTheFirstFourDrivers) {
  ShowResults({.isWon = true, .racers = 6});
  world::Play(4);
  EXPECT_EQ(Shown(Part("Leaderboard")),
      "Results | 01 black | face/1 | YOU black | <b>JOHN COOPER WORKS</b> Mini black | 01:00.00 black | "
      "02 | face/1 | Rival1 | <b>JOHN COOPER WORKS</b> Mini | 01:01.00 | "
      "03 | face/1 | Rival2 | <b>JOHN COOPER WORKS</b> Mini | 01:02.00 | "
      "04 | face/1 | Rival3 | <b>JOHN COOPER WORKS</b> Mini | 01:03.00");
  EXPECT_THAT(Shown(module->object),
      testing::StartsWith("Victory yellow | Position | 01/06 | icon/check green | Your time | 01:00.00 green | Results"));
}

// ---- goals and results. In each race, the player takes down two cars, stays in the air for 13.996 s, and drives for a minute.

struct RaceGoals : ResultsScreen {
  DRace run;

  std::string ResultsAfter(const Outcome& outcome) {
    ChooseRace(run, race->gameMode);
    for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
    stats.SetStat(Data_Gameplay::StatsTracking().AirTime(), 13.996f);
    ShowResults(outcome);
    world::Play(3);
    const std::string results = Shown(Part("ResultsContainer"));
    EXPECT_NE(Part("ButtonRetry")->IsActive(), outcome.isWon) << "a won mission can be retried, or a lost one can't";
    Close();
    return results;
  }
  std::string AfterWin() { return ResultsAfter({.isWon = true, .racers = 1}); }
  std::string AfterDefeat() { return ResultsAfter({.racers = 1}); }
  std::string AfterWreck(int racers = 1) { return ResultsAfter({.racers = racers, .isWreck = true}); }
};

TEST_F(RaceGoals, Position) {
  run.requiredPlacement = 1;
  EXPECT_EQ(AfterWreck(/*racers=*/4), "Position | DNF red | icon/close red | Your time | DNF red");
}

TEST_F(RaceGoals, TimeLimit) {
  run.timeLimit = 90;
  EXPECT_EQ(AfterWin(), "Your time | 01:00.00 green | Target time | 01:30.00 | icon/check green");
  EXPECT_EQ(AfterDefeat(), "Your time | DNF red | Target time | 01:30.00 | icon/close red");
  EXPECT_EQ(AfterWreck(), "Your time | 01:00.00 red | Target time | DNF red | icon/close red");
}

TEST_F(RaceGoals, AWinNeverShowsMoreThanTheTimeLimit) {
  run.timeLimit = 59.9f;
  EXPECT_EQ(AfterWin(), "Your time | 00:59.90 green | Target time | 00:59.90 | icon/check green");
}

TEST_F(RaceGoals, AirTimeIsTruncated) {
  run.requiredAirTime = 12.5f;
  EXPECT_EQ(AfterWin(), "Your time | 13.99 green | Target time | 12.50 | icon/check green");
  EXPECT_EQ(AfterDefeat(), "Your time | 13.99 red | Target time | 12.50");
  EXPECT_EQ(AfterWreck(), "Your time | 13.99 red | Target time | DNF red | icon/close red");
}

TEST_F(RaceGoals, Takedowns) {
  run.requiredTakedowns = 3;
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
  runningRace->OverrideTimeElapsed(run.timeLimit + 1);
  EXPECT_EQ(AfterWin(), "Your time | 13.99 green | Target time | 12.00 | icon/check green");
  GameEngine::currentRace = nullptr;
}

// ---- why a race was lost. The results refer to the race, so they are closed before it is destroyed.

TEST_F(ResultsScreen, TooMuchDamageIsGivenAsTheReason) {
  DRace run;
  run.damageLimit = .1f;
  ChooseRace(run, race->gameMode);
  LevelGoalCheck::AddPlayerDamage(20);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
  ShowResults({.place = 5});
  EXPECT_THAT(AllTexts(), testing::HasSubstr("Car took too much damage"));
  Close();
}

TEST_F(ResultsScreen, APlaceTooFarBehindIsGivenAsTheReason) {
  DRace run;
  run.requiredPlacement = 1;
  ChooseRace(run, race->gameMode);
  LevelGoalCheck::ReachedNode(/*placementAtNode=*/5);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
  ShowResults({.place = 5});
  EXPECT_THAT(AllTexts(), testing::HasSubstr("Did not place high enough"));
  Close();
}

// ---- versus

TEST_F(ResultsScreen, VersusResultsDependOnTheFinishingPosition) {
  const auto versus = ChooseVersus();
  const struct {
    int place;
    const char *title, *ordinal;
    const char* points;
  } finishes[] = {{.place = 1, .title = "Victory", .ordinal = "1st", .points = "+30"},
      {.place = 2, .title = "Results", .ordinal = "2nd", .points = "+10"},
      {.place = 3, .title = "Results", .ordinal = "3rd", .points = "0"},
      {.place = 4, .title = "You Lost", .ordinal = "4th", .points = "-20"}};
  for (auto& finish : finishes) {
    versus->UpdateRaceEndVersusData(Value::Map{{"change", std::atoi(finish.points)}});
    ShowResults({.place = finish.place, .isWon = finish.place == 1, .racers = 4});
    world::Play(3);
    EXPECT_EQ(ResultText("RaceResultVersusPoints"), finish.points);
    EXPECT_EQ(ResultText("RaceResultPosition"), finish.ordinal);
    EXPECT_EQ(Part("OutcomeTitle")->Get<TextLabel>()->Text(), finish.title);
    Close();
  }
}

TEST_F(ResultsScreen, AWreckIsLastInVersus) {
  ChooseVersus();
  ShowResults({.place = 2, .racers = 4, .isWreck = true});
  world::Play(3);
  EXPECT_EQ(Shown(Part("ResultsContainer")), "Position | DNF red | icon/close red | Respect | 0 red | coin/respect");
  EXPECT_THAT(Shown(Part("Leaderboard")), testing::EndsWith("YOU black | <b>JOHN COOPER WORKS</b> Mini black | DNF black"));
}

// ---- daily challenges

struct DailyTakedowns : ResultsScreen {
  engine::Shared<ChallengeInfo> challenge = ChooseChallenge(Data_Gameplay::Challenges().Daily_Takedown());

  DailyTakedowns() {  // four leaders, and a run with 1200 points
    const auto entries = Value::List{Entry(1, 1, 9000), Entry(2, 2, 8000), Entry(3, 3, 7000), Entry(4, 4, 6000)};
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", entries}}}});
    const Ref<DriftCar> player = MakeFinisher("Player", 1), target = MakeFinisher("Target", 2);
    player->IsPlayer = true;
    LevelGoalCheck::EndlessTakedownScores = MakeShared<TakedownScores>();
    LevelGoalCheck::EndlessTakedownScores->RecordTakedown({.SourceCar = player, .TargetCar = target, .BasePoints = 1200});
  }
  static Value Entry(int place, int userID, int score) {
    return Value::Map{{"position", place}, {"userID", userID}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", score}}},
        {"carDetails", Value::Map{{"display", ""}, {"pi", 700 + place}}}};
  }
  // The server sends the player's entry before each race, and after it, before the results open.
  void SetPlayerEntry(int place, int score) { challenge->UpdateYourPlayerLeaderboardData(Entry(place, /*userID=*/5, score)); }
  bool ShowsRecord() const { return Part("RaceResultTakedown")->FindDescendant("BestPB")->IsActive(); }
  bool ShowsNewRank() const { return Part("RaceResultChallengeRank")->IsActive(); }

  const std::string leadersText =
      "Leaderboard | Points | 01 | face/1 | Ada | 701 | 9,000 | 02 | face/1 | Ada | 702 | 8,000 | 03 | face/1 | Ada | 703 | 7,000 "
      "| ";
};

TEST_F(DailyTakedowns, ARecordShowsTheNewRank) {
  SetPlayerEntry(/*place=*/9, /*score=*/1000);
  SetPlayerEntry(/*place=*/7, /*score=*/1200);
  ShowResults({});
  EXPECT_EQ(ResultText("RaceResultTakedownPoints"), "1,200");
  EXPECT_TRUE(ShowsRecord());
  EXPECT_TRUE(ShowsNewRank());
  world::Play(2);
  EXPECT_EQ(Shown(Part("Leaderboard")), leadersText + "07 | face/1 | Ada | 707 | 1,200");
}

TEST_F(DailyTakedowns, AWorseScoreKeepsTheOldRank) {
  for (int i = 0; i < 2; ++i) SetPlayerEntry(/*place=*/9, /*score=*/1500);
  ShowResults({});
  EXPECT_EQ(ResultText("RaceResultTakedownPoints"), "1,200");
  EXPECT_FALSE(ShowsRecord());
  EXPECT_FALSE(ShowsNewRank());
  world::Play(2);
  EXPECT_EQ(Shown(Part("Leaderboard")), leadersText + "09 | face/1 | Ada | 709 | 1,500");
}

TEST_F(ResultsScreen, ADailyChallengeCanBeRepeated) {
  ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
  ShowResults({});
  ASSERT_TRUE(Part("ButtonRetry")->IsActive());
  Button("ButtonRetry")->onClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "retry doesn't open the car selection";
}

TEST_F(ResultsScreen, ADailyChallengeHasALeaderboard) {
  ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
  ShowResults({});
  Button("ButtonLeaderboard")->onClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Leaderboard));
}

TEST_F(ResultsScreen, AChallengeCannotBeRepeatedAfterTheEndOfItsRound) {
  ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  ShowResults({});
  EXPECT_FALSE(Part("ButtonRetry")->IsActive());
}

// The round may end while the player drives.
TEST_F(ResultsScreen, TheEndOfTheRoundIsAnnounced) {
  ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  EndRace({.racers = 1});
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains("Round ended"));
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_FALSE(screen->FindDescendant("ButtonRetry")->IsActive());
  EXPECT_FALSE(Storage::User().ProgressData().raceEndedByGracePeriod) << "the flag also applies to the next race";
}

TEST_F(ResultsScreen, TheRaceStaysVisibleBehindADarkenedBackground) {
  Go(UIScreenType::Game);
  EndRace({});
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }));
  world::Play(1);
  EXPECT_TRUE(UIScreenManager::GetScreen(UIScreenType::Game));
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_GT(screen->FindDescendant("Background")->Get<CanvasGroup>()->Alpha(), .5f);
}

}  // namespace
