// The cases that the game requests at the end of a race.
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "tests/profile/RaceEnds.h"

TEST_F(RaceEnds, OnlyAWinAwardsTheCaseOfTheRace) {
  DGameMode mode;
  DRace race;
  race.rewardCaseID = "SeriesChapterEscort_Round01";
  Answer("caseSetPending", R"({"pendingCases": {"p1": {"caseID": "SeriesChapterEscort_Round01", "type": "Series"}}})");

  SetUpFinish(&mode, &race, RaceResult::Failed);
  Finish(&mode);
  EXPECT_FALSE(server.HasReceived("caseSetPending"));

  SetUpFinish(&mode, &race, RaceResult::Won);
  Finish(&mode);
  EXPECT_EQ(Sent("caseSetPending")["caseID"].AsText(), race.rewardCaseID);
  EXPECT_TRUE(User().CaseData().AreAnyInstantCasesPending());
}

// ---- versus races

// A race of four cars, in the sixth league.
struct VersusRaceEnds : RaceEnds {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Row<DVersusLeague> league = versus->leagues[5];
  const Row<DRace> race = league->races[0];

  VersusRaceEnds() {
    const auto standing = engine::MakeShared<VersusInfo>(versus);
    standing->ParseServerData(Value::Map{{"league", league->id}, {"score", 5000}, {"rank", 2}});
    progress.AddEventInfo(standing);
    versus->SelectCar(car);
    progress.currentRaceServerID = raceId;  // the server normally sends this id when the game looks for opponents
    StartRace(versus, race);
  }
  void ReachFinish(int place) {
    SetUpFinish(versus, race);
    LevelGoalCheck::ReachedNode(place);
  }
  // Ends the race. Returns the id of the case that the game requests; "": none.
  std::string CaseAwardedAtTheEnd() {
    server.ForgetCalls();
    Finish(versus);
    return server.HasReceived("caseSetPending") ? Sent("caseSetPending")["caseID"].AsText() : "";
  }
};

TEST_F(VersusRaceEnds, TheFirstTwoPlacesAwardACase) {
  const std::string nextInOrder = DCase::GetCase(User().CaseData().GetNextSlotCaseType())->id;
  const std::pair<int, std::string> casesByPlace[] = {{1, nextInOrder}, {2, "Common"}, {3, ""}, {4, ""}};
  for (auto& [place, expectedCase] : casesByPlace) {
    ReachFinish(place);
    EXPECT_EQ(CaseAwardedAtTheEnd(), expectedCase) << "place " << place;
  }
}

TEST_F(VersusRaceEnds, EachPlaceThatAwardsACaseCountsAsWon) { EXPECT_EQ(race->requiredPlacement, 2); }

TEST_F(VersusRaceEnds, TheLeagueDeterminesTheBonusOfTheCase) {
  ReachFinish(/*place=*/1);
  Finish(versus);
  EXPECT_EQ(Sent("caseSetPending")["caseLeague"].AsText(), league->id);
}

TEST_F(VersusRaceEnds, QuittingAwardsNoCase) {
  ReachFinish(/*place=*/1);
  bench.race->QuitRace();
  EXPECT_EQ(CaseAwardedAtTheEnd(), "");
}

TEST_F(VersusRaceEnds, TheTutorialHasACaseOfItsOwn) {
  User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, VersusStep::DriveRace, {.forceIfLess = true});
  ReachFinish(/*place=*/1);
  EXPECT_EQ(CaseAwardedAtTheEnd(), "Tutorial_Versus_Step1");
}
