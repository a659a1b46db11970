// The missions and tutorials that a race advances.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserMissionsData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/profile/RaceEnds.h"

// ---- tutorials

struct TutorialRaceEnds : RaceEnds {
  const Row<DGameMode> training = DTraining::Training();
  // Pairs with a training progress of 1: one race is won, so the race at index 1 is the next one.
  const Row<DRace> secondTrainingRace = training->races[1];

  // Players count as beginners until they have completed this tutorial.
  TutorialRaceEnds() { TakePlayerBackTo(Tutorial::EndlessTakedown, 0); }

  // The constructor of RaceEnds marks all tutorials as completed, so the step set here is lower
  // than the stored one. That is why forceIfLess is needed.
  static void TakePlayerBackTo(Tutorial tutorial, int step) {
    User().TutorialData().SetTutorialProgress(tutorial, step, {.forceIfLess = true});
  }
};

TEST_F(TutorialRaceEnds, OnlyAWinAdvancesTheTraining) {
  for (const auto& [result, racesWon] : {std::pair{RaceResult::Failed, 1}, {RaceResult::Won, 2}}) {
    // Reset in each pass, so that both results start from 1: a defeat leaves 1, and a win makes it
    // 2.
    TakePlayerBackTo(Tutorial::Training, 1);  // the progress of this tutorial is the number of races won
    SetUpFinish(training, secondTrainingRace, result);
    Finish(training);
    EXPECT_EQ(User().TutorialData().GetTutorialProgress(Tutorial::Training), racesWon);
  }
}

// The counterpart of ResultsContainPlacesAndDamage, where the same loss of 30 health is sent as
// damage 30. Here the unfinished EndlessTakedown tutorial, set by the fixture, turns it into 0.
TEST_F(TutorialRaceEnds, RacesOfBeginnersDoNotDamageTheirCar) {
  SetUpFinish(training, secondTrainingRace);
  bench.player->AddHealth(-30);
  EXPECT_EQ(Finish(training)["carDamage"].AsInt(), 0);
}

TEST_F(TutorialRaceEnds, TheSecondAttemptSkipsTheDialogue) {
  // The passes build on each other: the first StartRace is what makes the second one a repeated
  // attempt. No race has to be finished in between.
  for (const bool isSecondAttempt : {false, true}) {
    StartRace(training, secondTrainingRace);
    EXPECT_EQ(DTraining::Training()->HideDialogue, isSecondAttempt);
  }
}

TEST_F(TutorialRaceEnds, OnlyAnEnduranceRunCompletesItsTutorial) {
  TakePlayerBackTo(Tutorial::DailyDistance, DailyDistanceStep::DriveRace);
  // Finishes a won race of the given run. It doesn't take the tutorial back, so a completion lasts
  // into later calls.
  const auto isCompletedBy = [&](Row<DChallenge> run) {
    SetUpFinish(run, run->races[0]);
    Finish(run);
    return User().TutorialData().IsTutorialCompleted(Tutorial::DailyDistance);
  };
  // The takedown run has to come first. After the distance run the tutorial is completed, and this
  // check would fail whatever the takedown run does.
  EXPECT_FALSE(isCompletedBy(Data_Gameplay::Challenges().Daily_Takedown()));
  EXPECT_TRUE(isCompletedBy(Data_Gameplay::Challenges().Daily_Distance()));
}

// ---- a mission that consists of a race

struct MissionRaceEnds : RaceEnds {
  const engine::Shared<MissionData> mission = engine::MakeShared<MissionData>(
      /*slot=*/0, DMission::GetMission("WildcardMission_01"), /*seed=*/-5, /*difficulty=*/.5f);
  const Row<DMission> mode = mission->Mission();  // a mission is also the game mode of its race

  // The mode and the player's progress get the same mission object that the tests keep, so its
  // completion and attempts can be read from the member after a race.
  MissionRaceEnds() {
    mode->SetMissionParameters(mission);
    mode->SelectCar(car);
    progress.currentMission = mission;
  }
  // Can be called repeatedly: SetUpFinish renews the result and places each time, while the
  // mission keeps what earlier races did to it.
  void Drive(RaceResult result) {
    SetUpFinish(mode, mode->race, result);
    Finish(mode);
  }
};

TEST_F(MissionRaceEnds, OnlyAWinCompletesTheMission) {
  // The defeat goes first, so that it is checked on a mission that no win has touched yet.
  Drive(RaceResult::Failed);
  EXPECT_FALSE(mission->IsComplete());
  Drive(RaceResult::Won);
  EXPECT_TRUE(mission->IsComplete());
}

// The number of attempts decides when the player may skip the mission.
TEST_F(MissionRaceEnds, EachRaceCountsAsAnAttempt) {
  Drive(RaceResult::Failed);
  EXPECT_EQ(mission->Attempts(), 1);
  Drive(RaceResult::Won);
  EXPECT_EQ(mission->Attempts(), 2);
}

TEST_F(MissionRaceEnds, OnlyAWinPaysCash) {
  // Set once for both races, so the defeat has drifting to be paid for as well, and only its
  // result can be the reason that no cash is due.
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // s, for which races pay cash
  Drive(RaceResult::Failed);
  EXPECT_TRUE(RaceSettlement::IsSettled());
  Drive(RaceResult::Won);
  // After a win, cash stays pending until RaceSettlement::SendCash is called, and nothing in this
  // test calls it. After the defeat there was nothing left to send.
  EXPECT_FALSE(RaceSettlement::IsSettled()) << "the results screen, which isn't open here, has to send the cash";
}

// ---- missions that count what the player does in several races

struct RaceWithMissionsEnds : RaceEnds {
  // Gives the player these missions, in the slots from the first one on.
  void TakeMissions(const std::vector<std::string>& ids) {
    // The server's format has a map with slot numbers as text, counting from 1: two ids give the
    // keys "1" and "2".
    Value slots;
    for (size_t i = 0; i < ids.size(); ++i) slots.Set(std::to_string(i + 1), Value::Map{{"missionID", ids[i]}});
    Answer("missionsGet", Value::Map{{"missionsMeta", Value::Map{{"missions", slots}}}});

    UserMissionsData& missions = User().MissionsData();
    missions.LoadLocalCache();  // creates the slots
    const Row<DServerCall> call = Data_Common::ServerCalls().missionsGet();
    // Makes the call hold the answer registered above, which ParseMissionsData then reads from it.
    // The slots have to exist by then, so LoadLocalCache comes before.
    AnswerTo(call, {});
    missions.ParseMissionsData(call, ErrorCode::SUCCESS);
  }
  // Searches by id, so tests don't depend on the order of the slots. Slots without a mission are
  // null and are skipped.
  static int ProgressOf(const std::string& id) {
    for (auto& mission : User().MissionsData().GetMissions())
      if (mission && mission->Mission()->id == id) return mission->Progress();
    // Returning 0 instead would let checks that expect no progress pass for a mission that the
    // player never got.
    throw std::invalid_argument("the player doesn't have the mission " + id);
  }
};

TEST_F(RaceWithMissionsEnds, TakedownsAdvanceTheirMissions) {
  const std::string fromBehind = "ChallengeMission_36", inFuryMode = "ChallengeMission_27", takedownPoints = "ChallengeMission_21";
  TakeMissions({fromBehind, inFuryMode, takedownPoints});
  const Row<DChallenge> rampage = Data_Gameplay::Challenges().Daily_Takedown();
  SetUpFinish(rampage, rampage->races[0]);

  constexpr int takedowns = 3, pointsForEach = 2000;
  const auto scores = engine::MakeShared<TakedownScores>();
  // Each takedown has the style "rear" and nothing that refers to fury mode, so the second mission
  // has to stay at 0.
  for (int i = 0; i < takedowns; ++i)
    scores->RecordTakedown({.SourceCar = bench.player,
        .TargetCar = bench.player,  // any car; only the style counts
        .TakedownStyles = {{.Type = Data_Gameplay::Takedowns().rear(), .Points = pointsForEach}},
        .BasePoints = pointsForEach});
  // Has to happen before Finish, which is when the missions advance.
  LevelGoalCheck::EndlessTakedownScores = scores;
  Finish(rampage);

  EXPECT_EQ(ProgressOf(fromBehind), takedowns);
  EXPECT_EQ(ProgressOf(inFuryMode), 0);
  // The base points alone make 3 · 2000 = 6000, which is more than enough to reach the limit.
  EXPECT_EQ(ProgressOf(takedownPoints), 4000) << "the mission requires 4000 points, so its progress ends there";
}

TEST_F(RaceWithMissionsEnds, DriftsAndJumpsAdvanceTheirMissions) {
  const std::string drifting = "ChallengeMission_04", jumping = "ChallengeMission_05";
  TakeMissions({drifting, jumping});
  constexpr int secondsOfDrifting = 7, secondsInTheAir = 3;
  auto& stats = Data_Gameplay::StatsTracking();
  // Set once, before the loop: the values outlast a race, so each run counts them again. Drifting
  // goes from 7 to 14, and jumping from 3 to 6.
  GameEngine::StatsTracking().SetStat(stats.DriftTime(), secondsOfDrifting);
  GameEngine::StatsTracking().SetStat(stats.AirTime(), secondsInTheAir);

  const Row<DChallenge> run = Data_Gameplay::Challenges().Daily_Distance();
  for (const int runs : {1, 2}) {
    SetUpFinish(run, run->races[0]);
    Finish(run);
    EXPECT_EQ(ProgressOf(drifting), runs * secondsOfDrifting);
    EXPECT_EQ(ProgressOf(jumping), runs * secondsInTheAir);
  }
}

TEST_F(RaceWithMissionsEnds, OnlyPerfectStartsAdvanceTheirMission) {
  const std::string perfectStarts = "Campaign_Chapter01_Filler_04";
  TakeMissions({perfectStarts});
  const Row<DChallenge> run = Data_Gameplay::Challenges().Daily_Distance();
  // Progress adds up over both passes, so the good start goes first. After a perfect one, it would
  // find 1 rather than 0.
  for (const auto& [start, expectedProgress] : {std::pair{TachoResult::Good, 0}, {TachoResult::Perfect, 1}}) {
    SetUpFinish(run, run->races[0]);
    LevelGoalCheck::SetTachoResult(start);
    Finish(run);
    EXPECT_EQ(ProgressOf(perfectStarts), expectedProgress);
  }
}

TEST_F(RaceWithMissionsEnds, VersusRacesAdvanceTheirMissions) {
  const std::string versusPoints = "VersusMission_01", versusWins = "VersusMission_02";
  TakeMissions({versusPoints, versusWins});
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  progress.AddEventInfo(engine::MakeShared<VersusInfo>(versus));
  // The two numbers differ on purpose: the mission for points has to advance by the change of 100,
  // not by the total score of 600. The answer must be registered before Finish sends the results.
  Answer("raceEnd", R"({"versus": {"league": "Versus_4p_League01", "score": 600, "change": 100}})");

  SetUpFinish(versus, versus->leagues[0]->races[0]);
  Finish(versus);
  EXPECT_EQ(ProgressOf(versusPoints), 100);
  EXPECT_EQ(ProgressOf(versusWins), 1);
}

TEST_F(RaceWithMissionsEnds, ADefeatEndsAWinningStreak) {
  const std::string winsInARow = "TEST_VersusWin";
  TakeMissions({winsInARow});
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  progress.AddEventInfo(engine::MakeShared<VersusInfo>(versus));
  // Expected progress is 1, 0, 1. If a defeat only failed to add to the streak, the second race
  // would leave 1 and the third would make it 2.
  for (const RaceResult result : {RaceResult::Won, RaceResult::Failed, RaceResult::Won}) {
    SetUpFinish(versus, versus->leagues[0]->races[0], result);
    constexpr int givenUp = -1;  // any place would count as a success, even the last one
    // Has to follow SetUpFinish, which puts the player in first place whatever the result is.
    if (result == RaceResult::Failed) bench.player->FinishPosition = givenUp;
    Finish(versus);
    EXPECT_EQ(ProgressOf(winsInARow), result == RaceResult::Won ? 1 : 0);
  }
}
