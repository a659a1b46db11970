// The missions and tutorials that a race advances.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCarData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/profile/RaceEnds.h"

// ---- tutorials

struct TutorialRaceEnds : RaceEnds {
  const Row<DGameMode> training = DTraining::Training();

  void TakePlayerBackTo(Tutorial tutorial, int step) {
    user.TutorialData().SetTutorialProgress(tutorial, step, {.forceIfLess = true});
  }
  // Until this tutorial is completed, the player is in the restricted tutorial, in which races don't damage the car.
  TutorialRaceEnds() { TakePlayerBackTo(Tutorial::EndlessTakedown, 0); }
};

TEST_F(TutorialRaceEnds, TheNextTrainingRaceFollowsAfterAWin) {
  for (const bool wins : {false, true}) {
    TakePlayerBackTo(Tutorial::Training, 1);
    SetUpFinish(training, training->races[1]);
    if (!wins) SetDefeat();
    bench.player->AddHealth(-30);
    EXPECT_EQ(Finish(training)["carDamage"].AsInt(), 0) << "training races don't damage the car";
    EXPECT_EQ(user.TutorialData().GetTutorialProgress(Tutorial::Training), wins ? 2 : 1);
  }
}

TEST_F(TutorialRaceEnds, TheSecondAttemptSkipsTheDialogue) {
  SetUpFinish(training, training->races[1]);
  for (const bool isSecondAttempt : {false, true}) {
    StartRace(training);
    EXPECT_EQ(DTraining::Training()->HideDialogue, isSecondAttempt);
  }
}

TEST_F(TutorialRaceEnds, OnlyAnEnduranceRunCompletesItsTutorial) {
  TakePlayerBackTo(Tutorial::DailyDistance, DailyDistanceStep::DriveRace);
  auto& events = Data_Gameplay::Challenges();
  for (const Row<DChallenge> event : std::initializer_list<Row<DChallenge>>{events.Daily_Takedown(), events.Daily_Distance()}) {
    SetUpFinish(event, event->races[0]);
    Finish(event);
    EXPECT_EQ(user.TutorialData().IsTutorialCompleted(Tutorial::DailyDistance), event == events.Daily_Distance());
  }
}

// ---- missions

// A response with the state of the car after a race. The repair takes 36 s for each percent, and its next step is far in the
// future.
static engine::Value ResponseWithDamage(int percent) {
  using engine::Value;
  return Value::Map{
      {"status", "ok"}, {"carDamage", Value::Map{{"damage", percent}, {"next", 1'900'000'000}, {"changeInterval", 36}}}};
}

TEST_F(RaceEnds, WinningItsRaceCompletesAMission) {
  const auto mission = engine::MakeShared<MissionData>(
      /*slot=*/0, DMission::GetMission("WildcardMission_01"), /*seed=*/-5, /*difficulty=*/.5f);
  const Row<DMission> row = mission->Mission();  // also the game mode of the mission's race
  row->SetMissionParameters(mission);
  row->SelectCar(car);
  progress.currentMission = mission;
  server.SetAnswer([](const Request& request) { return GameServerDouble::Ok(request, ResponseWithDamage(30).AsMap()); });

  for (const bool wins : {false, true}) {
    SetUpFinish(row, row->race);
    if (!wins) SetDefeat();
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);
    Finish(row);
    EXPECT_FLOAT_EQ(car->Damage(), .3f);
    EXPECT_EQ(mission->IsComplete(), wins);
    EXPECT_EQ(RaceSettlement::IsSettled(), !wins) << "a won mission pays when the results are shown";
    EXPECT_EQ(mission->Attempts(), 1 + wins) << "the number of attempts decides when the mission may be skipped";
  }
}

TEST_F(RaceEnds, TakedownsAdvanceTheirMissions) {
  const std::string fromBehind = "ChallengeMission_36", inFuryMode = "ChallengeMission_27", takedownPoints = "ChallengeMission_21";
  FillBoard({fromBehind, inFuryMode, takedownPoints});
  const Row<DChallenge> rampage = Data_Gameplay::Challenges().Daily_Takedown();
  SetUpFinish(rampage, rampage->races[0]);

  const auto scores = engine::MakeShared<TakedownScores>();
  for (int i = 0; i < 3; ++i)  // three takedowns from behind, of 2000 points each
    scores->RecordTakedown({.SourceCar = bench.player,
        .TargetCar = bench.player,  // any car; only the style counts
        .TakedownStyles = {{Data_Gameplay::Takedowns().rear(), 2000, 50}},
        .BasePoints = 2000});
  LevelGoalCheck::EndlessTakedownScores = scores;
  Finish(rampage);

  EXPECT_EQ(ProgressOf(fromBehind), 3);
  EXPECT_EQ(ProgressOf(inFuryMode), 0) << "no takedown was in fury mode";
  EXPECT_EQ(ProgressOf(takedownPoints), 4000) << "the takedowns brought 6000 points, but the mission only requires 4000";
}

TEST_F(RaceEnds, VersusRacesAdvanceTheirMissions) {
  const std::string versusPoints = "VersusMission_01", versusWins = "VersusMission_02";
  FillBoard({versusPoints, versusWins});
  const Value standing =
      engine::ReadJson(R"({"status": "ok", "versus": {"league": "Versus_4p_League01", "score": 600, "change": 100}})");
  server.SetAnswer([standing](const Request& request) { return GameServerDouble::Ok(request, standing.AsMap()); });
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  progress.AddEventInfo(engine::MakeShared<VersusInfo>(versus));
  SetUpFinish(versus, versus->leagues[0]->races[0]);
  Finish(versus);
  EXPECT_EQ(ProgressOf(versusPoints), 100);
  EXPECT_EQ(ProgressOf(versusWins), 1);
}

TEST_F(RaceEnds, DriftsJumpsAndPerfectStartsAdvanceTheirMissions) {
  const std::string drifting = "ChallengeMission_04", jumping = "ChallengeMission_05",
                    perfectStarts = "Campaign_Chapter01_Filler_04";
  FillBoard({drifting, jumping, perfectStarts});
  constexpr int secondsOfDrifting = 7, secondsInTheAir = 3;
  auto& stats = Data_Gameplay::StatsTracking();
  GameEngine::StatsTracking().SetStat(stats.DriftTime(), secondsOfDrifting);
  GameEngine::StatsTracking().SetStat(stats.AirTime(), secondsInTheAir);

  const Row<DChallenge> run = Data_Gameplay::Challenges().Daily_Distance();
  progress.AddEventInfo(engine::MakeShared<ChallengeInfo>(run));
  SetUpFinish(run, run->races[0]);
  // Two races, only one of them with a perfect start.
  for (const TachoResult start : {TachoResult::Good, TachoResult::Perfect}) {
    LevelGoalCheck::SetTachoResult(start);
    Finish(run);
  }
  EXPECT_EQ(ProgressOf(drifting), 2 * secondsOfDrifting);
  EXPECT_EQ(ProgressOf(jumping), 2 * secondsInTheAir);
  EXPECT_EQ(ProgressOf(perfectStarts), 1);
}

TEST_F(RaceEnds, ADefeatEndsAWinningStreak) {
  const std::string winsInARow = "TEST_VersusWin";
  FillBoard({winsInARow});
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  progress.AddEventInfo(engine::MakeShared<VersusInfo>(versus));
  for (const bool wins : {true, false, true}) {
    SetUpFinish(versus, versus->leagues[0]->races[0]);
    if (!wins) SetDefeat();
    constexpr int first = 0;
    constexpr int givenUp = -1;  // in versus races, any other place counts as a success
    bench.player->FinishPosition = wins ? first : givenUp;
    Finish(versus);
    EXPECT_EQ(ProgressOf(winsInARow), wins ? 1 : 0);
  }
}
