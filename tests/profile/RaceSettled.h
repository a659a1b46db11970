#pragma once
#include <functional>
#include <string>
#include <vector>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/ServerAnswers.h"
#include "tests/race/RaceBench.h"

// A player with the game's own server, who wins races. Each win brings a case, cash and points.
struct RaceSettled : testing::Test {
  using Value = engine::Value;
  static constexpr int cashPerRace = 100;

  struct Wins {
    int races = 0;
    int points = 0;
  };

  const world::CapturedLog logged;
  Wins wins;  // the player's wins so far

  // ---- the player
  static auto& Calls() { return Data_Common::ServerCalls(); }  // don't keep the reference: a restart replaces the calls
  static UserMissionsData& MissionsData() { return Storage::User().MissionsData(); }
  static engine::Shared<UserCarData> OwnCar() {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }
  // Starts a session. In the first session, also creates the player.
  static void Begin() {
    AwaitSuccess([](const auto& answer) { Storage::User().InitUserAndServer(answer); });
    if (Storage::User().IsLoggedIn()) return;
    AwaitSuccess([](const auto& answer) { Storage::User().LoginGuest(answer, {.age = 30, .didConsentToGDPR = true}); });
    AwaitSuccess([](const auto& answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
  }
  static void PlayOn(const std::string& serverAddress) {
    Storage::ServerSettings().SetServerURL(serverAddress);
    Begin();
  }
  // Sends the results that the server doesn't have yet, as the home screen does.
  static void ComeHome() {
    RaceSettlement::StartSettling();
    EXPECT_TRUE(world::Await([] { return !RaceSettlement::IsSending() && !IsCallRunning(Calls().sessionWhoAmI()); }));
  }

  // ---- races
  static Row<DVersus> Versus() { return Data_Gameplay::Versus().Versus_4p(); }
  static Row<DRace> FirstRace() { return Versus()->leagues[0]->races[0]; }
  static std::string StartRace() {  // returns the race's id
    const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {FirstRace()->id, Versus()->id, OwnCar()->GUID()})["raceID"];
    AnswerTo(Calls().raceStart_Versus(), {id, OwnCar()->GUID(), FirstRace()->LevelName(), /*gridSize=*/4});
    return id.AsText();
  }
  // Wins the race that StartRace has started, and reports it. onLeavable: called when the player can leave the results screen.
  void Win(RaceBench& bench, const std::string& raceId, const std::function<void()>& onLeavable) {
    CountWin();
    SetUpFinish(bench, raceId);
    ReportAsResultsScreen(onLeavable);
  }
  // Sets the results of a won race that pays cashPerRace.
  static void FinishFirst(Row<DRace> race) {
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::ReachedNode(/*place=*/1);  // crosses the finish line
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // s, which pay cashPerRace
  }
  void CountWin() {
    ++wins.races;
    wins.points += Versus()->GetLeagueByScore(wins.points)->pointsPerPosition[0];
  }
  void ExpectAllRewardsOnce() const {
    const Value profile = AnswerTo(Calls().sessionWhoAmI(), {/*all sections*/ 1});
    EXPECT_EQ(profile["items"]["c_Cash"].AsLong(), cashPerRace * wins.races);
    EXPECT_EQ(int(profile["pendingCases"].Count()), wins.races);
    EXPECT_EQ(profile["versus"]["Versus_4p"]["score"].AsLong(), wins.points);
  }

  // ---- missions
  static void TakeMissions(const std::vector<std::string>& ids) {
    Value slots;
    for (size_t i = 0; i < ids.size(); ++i) slots.Set(std::to_string(i + 1), Value::Map{{"missionID", ids[i]}});
    AddMissions(slots);
  }
  static void TakeVersusMissions() {  // the first mission counts wins, the second counts points
    const char* const ids[] = {"VersusMission_02", "VersusMission_01"};
    Value slots;
    for (int slot = 0; slot < 2; ++slot) {
      const int required = MissionData(slot, DMission::GetMission(ids[slot]), /*seed=*/-1, /*difficulty=*/1).Required();
      slots.Set(std::to_string(slot + 1), Value::Map{{"missionID", ids[slot]}, {"required", required}, {"difficulty", 1'000'000}});
    }
    AddMissions(slots);
  }
  static void ExpectMissionProgress(size_t slot, int progress) {
    const auto& mission = MissionsData().GetMissions()[slot];
    EXPECT_EQ(mission->Progress(), std::min(progress, mission->Required()));
  }

 private:
  // Sets everything up as at the finish of a won race.
  static void SetUpFinish(RaceBench& bench, const std::string& raceId) {
    bench.AddPlayer("civic")->FinishPosition = 0;  // the first place
    Versus()->SetAsCurrent(FirstRace());
    Storage::User().ProgressData().currentRace = FirstRace();
    Storage::User().ProgressData().currentRaceServerID = raceId;
    FinishFirst(FirstRace());
  }
  static void ReportAsResultsScreen(const std::function<void()>& onLeavable) {
    const auto showResults = [onLeavable](Row<DServerCall>, int) {
      RaceSettlement::SendCash(cashPerRace, engine::Then([onLeavable](auto, int) { onLeavable(); }));
    };
    const auto resultsScreen = engine::SceneObject::Create("results")->Add<Timers>();  // any component that outlives the bench
    resultsScreen->StartRoutine(Versus()->SetRaceFinishedAsync(/*didWin=*/true, engine::Then(showResults)));
  }
  static void AddMissions(const Value& slots) {
    AnswerTo(Calls().missionsAdd(), {slots});
    MissionsData().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  }
};
