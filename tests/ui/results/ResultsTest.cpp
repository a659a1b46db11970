// The results of each kind of race.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/Results.h"

using namespace engine;
using KovraEngine::DriftCar;

TEST_F(Results, ALostRacePaysNothingAndCanBeRetried) {
  Finish({.place = 4});
  world::Play(4);
  EXPECT_EQ(module->EarnedCashTotal(), 0);
  EXPECT_THAT(Texts(),
      testing::AllOf(testing::HasSubstr("You Lost"), testing::HasSubstr("05/06"), testing::Not(testing::HasSubstr("Drift"))));
  EXPECT_TRUE(module->object->FindDescendant("ButtonRetry")->IsActive());
}

TEST_F(Results, AWreckIsShownAsNotFinishedInAllModes) {
  const struct {
    void (*setGoal)(DRace& race);
    int racers;
    const char* shown;
  } races[] = {{[](DRace& race) { race.requiredPlacement = 1; }, 4, "Position | DNF red | icon/close red | Your time | DNF red"},
      {[](DRace& race) { race.requiredTakedowns = 3; }, 1, "Your time | 01:00.00 red | Takedowns | DNF red | icon/close red"},
      {[](DRace& race) { race.requiredAirTime = 12; }, 1, "Your time | 0.00 red | Target time | DNF red | icon/close red"},
      {[](DRace& race) { race.timeLimit = 90; }, 1, "Your time | 01:00.00 red | Target time | DNF red | icon/close red"},
      {[](DRace& race) { race.raceMode = DRace::eRaceMode::Survival; }, 1,
          "Your time | 01:00.00 | Survival | Lost red | icon/close red"}};
  for (auto& [setGoal, racers, shown] : races) {
    DRace run;
    setGoal(run);
    Begin(run);
    Finish({.racers = racers, .isWreck = true});
    world::Play(3);
    EXPECT_EQ(Shown(module->object->FindDescendant("ResultsContainer")), shown);
    module->object->Parent()->Destroy();
  }
  Storage::User().ProgressData().AddEventInfo(MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p()));
  RaceInVersus();
  Finish({.place = 1, .racers = 4, .isWreck = true});
  world::Play(3);
  EXPECT_EQ(Shown(module->object->FindDescendant("ResultsContainer")),
      "Position | DNF red | icon/close red | Respect | 0 red | coin/respect");
  EXPECT_THAT(Shown(module->object->FindDescendant("Leaderboard")),
      testing::EndsWith("YOU black | <b>JOHN COOPER WORKS</b> Mini black | DNF black"));
}

TEST_F(Results, ExplainWhyARaceWasLost) {
  for (const auto& [loseRace, expectedReason] :
      std::vector<std::pair<void (*)(DRace&), const char*>>{{[](DRace& run) {
                                                               run.damageLimit = .1f;
                                                               LevelGoalCheck::AddPlayerDamage(20);
                                                             },
                                                                "Car took too much damage"},
          {[](DRace& run) {
             run.requiredPlacement = 1;
             LevelGoalCheck::ReachedNode("", 5);
           },
              "Did not place high enough"}}) {
    DRace run;
    Begin(run);
    loseRace(run);
    EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
    Finish({.place = 4});
    EXPECT_THAT(Texts(), testing::HasSubstr(expectedReason));
    module->object->Parent()->Destroy();
  }
}

// The required value is shown beside the player's own.
TEST_F(Results, ShowTheGoalAndTheResult) {
  stats.SetStat(Data_Gameplay::StatsTracking().AirTime(), 13.996f);
  const struct {
    void (*setGoal)(DRace& race);
    const char *won, *lost;
  } races[] = {{[](DRace& race) { race.timeLimit = 90; }, "Your time | 01:00.00 green | Target time | 01:30.00 | icon/check green",
                   "Your time | DNF red | Target time | 01:30.00 | icon/close red"},
      {[](DRace& race) { race.timeLimit = 59.9f; }, "Your time | 00:59.90 green | Target time | 00:59.90 | icon/check green",
          "Your time | DNF red | Target time | 00:59.90 | icon/close red"},
      {[](DRace& race) { race.requiredAirTime = 12.5f; }, "Your time | 13.99 green | Target time | 12.50 | icon/check green",
          "Your time | 13.99 red | Target time | 12.50"},
      {[](DRace& race) { race.requiredTakedowns = 3; }, "Your time | 01:00.00 | Takedowns | 2/3 | icon/check green",
          "Your time | 01:00.00 | Takedowns | 2/3 | icon/close red"},
      {[](DRace& race) { race.raceMode = DRace::eRaceMode::Survival; },
          "Your time | 01:00.00 | Survival | Survived green | icon/check green", nullptr}};  // only lost by a wreck
  for (auto& [setGoal, whenWon, whenLost] : races)
    for (const bool won : {true, false}) {
      if (!won && !whenLost) continue;
      DRace run;
      setGoal(run);
      Begin(run);
      for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
      Finish({.isWon = won, .racers = 1});
      EXPECT_NE(module->object->FindDescendant("ButtonRetry")->IsActive(), won) << "a won mission can't be retried";
      world::Play(3);
      EXPECT_EQ(Shown(module->object->FindDescendant("ResultsContainer")), won ? whenWon : whenLost);
      module->object->Parent()->Destroy();
    }
}

// The race's clock continues while the car is shown at the finish.
TEST_F(Results, AWonRaceStaysWonWhenItsTimeRunsOut) {
  const Ref<GameEngine> engine = SceneObject::Create("race")->Add<GameEngine>();
  engine->SetEnabled(false);
  stats.SetStat(Data_Gameplay::StatsTracking().AirTime(), 14);
  DRace run;
  run.requiredAirTime = 12;
  run.timeLimit = 75;
  GameEngine::currentRace = &run;
  Begin(run);
  engine->OverrideTimeElapsed(76);
  Finish({.isWon = true, .racers = 1});
  EXPECT_EQ(ResultText("RaceResultTargetTime"), "12.00");
}

TEST_F(Results, VersusResultsDependOnTheFinishingPosition) {
  const auto versus = MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  Storage::User().ProgressData().AddEventInfo(versus);
  RaceInVersus();
  for (auto [place, title, ordinal, change, points] : {std::tuple{0, "Victory", "1st", 30, "+30"}, {1, "Results", "2nd", 10, "+10"},
           {2, "Results", "3rd", 0, "0"}, {3, "You Lost", "4th", -20, "-20"}}) {
    versus->UpdateRaceEndVersusData(Value::Map{{"change", change}});
    Finish({.place = place, .isWon = place == 0, .racers = 4});
    world::Play(3);
    EXPECT_EQ(ResultText("RaceResultVersusPoints"), points);
    EXPECT_EQ(ResultText("RaceResultPosition"), ordinal);
    EXPECT_EQ(module->object->FindDescendant("OutcomeTitle")->Get<TextLabel>()->Text(), title);
    module->object->Parent()->Destroy();
  }
}

// The server has evaluated the score before the results open.
TEST_F(Results, ADailyChallengeShowsItsScoreAndTheNewRank) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Takedown();
  const auto challenge = StartDailyRun(daily);
  const auto row = [](int place, int user, int score) {
    return Value::Map{{"position", place}, {"userID", user}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", score}}},
        {"carDetails", Value::Map{{"display", ""}, {"pi", 700 + place}}}};
  };
  challenge->ParseServerData(Value::Map{
      {"currentRound", Value::Map{{"leaders", Value::List{row(1, 1, 9000), row(2, 2, 8000), row(3, 3, 7000), row(4, 4, 6000)}}}}});
  const Ref<DriftCar> player = Finisher("Player", 0);
  player->IsPlayer = true;
  LevelGoalCheck::EndlessTakedownScores = MakeShared<TakedownScores>();
  LevelGoalCheck::EndlessTakedownScores->RecordTakedown({.SourceCar = player, .TargetCar = player, .BasePoints = 1200});
  challenge->UpdateYourPlayerLeaderboardData(row(9, 5, 1500));
  for (const auto& [best, place] : {std::pair(1500, 9), {1200, 7}}) {
    challenge->UpdateYourPlayerLeaderboardData(row(place, 5, best));
    Finish({});
    EXPECT_EQ(ResultText("RaceResultTakedownPoints"), "1,200");
    const bool isBetter = best == 1200;
    EXPECT_EQ(module->object->FindDescendant("RaceResultTakedown")->FindDescendant("BestPB")->IsActive(), isBetter);
    EXPECT_EQ(module->object->FindDescendant("RaceResultChallengeRank")->IsActive(), isBetter);
    world::Play(2);
    EXPECT_EQ(Shown(module->object->FindDescendant("Leaderboard")),
        "Leaderboard | Points | 01 | face/1 | Ada | 701 | 9,000 | 02 | face/1 | Ada | 702 | 8,000 | 03 | face/1 | Ada | 703 | "
        "7,000 | " +
            std::string(isBetter ? "07 | face/1 | Ada | 707 | 1,200" : "09 | face/1 | Ada | 709 | 1,500"));
    module->object->Parent()->Destroy();
  }
}

TEST_F(Results, ADailyChallengeCanBeRepeatedUntilTheRoundEnds) {
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Finish({});
  const Ref<SceneObject> retry = module->object->FindDescendant("ButtonRetry");
  ASSERT_TRUE(retry->IsActive());
  retry->Get<KovraButton>()->onClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "retry opens the car selection";
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  module->object->Parent()->FindDescendant("ButtonLeaderboard")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Leaderboard));
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  module->object->Parent()->Destroy();
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  Finish({});
  EXPECT_FALSE(module->object->FindDescendant("ButtonRetry")->IsActive()) << "no retry after the end of the round";
}

// The round may end while the player drives.
TEST_F(Results, TheEndOfTheRoundIsAnnounced) {
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Go(UIScreenType::Game);
  Storage::User().ProgressData().raceEndedByGracePeriod = true;
  EndRace({.racers = 1});
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_THAT(Interface::Texts(popups->CurrentPopup()->object), testing::Contains("Round ended"));
  EXPECT_TRUE(UIScreenManager::GetScreen(UIScreenType::Game)) << "the race stays visible behind the results";
  const Ref<SceneObject> screen = UIScreenManager::GetCurrentScreenInstance()->object;
  EXPECT_FALSE(screen->FindDescendant("ButtonRetry")->IsActive());
  EXPECT_FALSE(Storage::User().ProgressData().raceEndedByGracePeriod) << "the flag is reset for the next round";
  EXPECT_GT(screen->FindDescendant("Background")->Get<CanvasGroup>()->Alpha(), .5f) << "the background is darkened";
}
