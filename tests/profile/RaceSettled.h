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

// A player with the game's own server, who wins races. Each race wins a case, cash and points.
struct RaceSettled : testing::Test {
  using Value = engine::Value;
  static constexpr int cashPerRace = 100;

  const world::CapturedLog logged;
  int races = 0;   // won so far
  int points = 0;  // won with them

  // ---- the player
  static auto& Calls() { return Data_Common::ServerCalls(); }  // different after each restart of the game
  static UserMissionsData& missions() { return Storage::User().MissionsData(); }
  static engine::Shared<UserCarData> OwnCar() {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }
  // Starts a session, and creates the player at the first one.
  static void Begin() {
    AwaitAnswer([](const auto& answer) { Storage::User().InitUserAndServer(answer); });
    if (Storage::User().IsLoggedIn()) return;
    AwaitAnswer([](const auto& answer) { Storage::User().LoginGuest(answer, {.age = 30, .didConsentToGDPR = true}); });
    EXPECT_EQ(AwaitAnswer(
                  [](const auto& answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); }),
        ErrorCode::SUCCESS);
  }
  // Does what the home screen does: sends the results that the server doesn't have yet.
  static void ComeHome() {
    RaceSettlement::Complete();
    EXPECT_TRUE(world::Await([] { return !RaceSettlement::IsSending() && Calls().sessionWhoAmI()->CanStartCall(); }));
  }

  // ---- races
  static std::string StartRace() {  // returns the race's id
    const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
    const Row<DRace> race = versus->leagues[0]->races[0];
    const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {race->id, versus->id, OwnCar()->GUID()})["raceID"];
    AnswerTo(Calls().raceStart_Versus(), {id, OwnCar()->GUID(), race->LevelName(), 4});
    return id.AsText();
  }
  void CountWin() {
    ++races;
    points += Data_Gameplay::Versus().Versus_4p()->GetLeagueByScore(points)->pointsPerPosition[0];
  }
  // Wins a race, and reports it as the results screen does. finished: called when the player could leave that screen. startedRace:
  // id of a race that has been started already; "": starts one
  void Win(RaceBench& bench, const std::function<void()>& finished, const std::string& startedRace = "") {
    CountWin();
    bench.AddPlayer("civic")->FinishPosition = 0;
    const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
    const Row<DRace> race = versus->leagues[0]->races[0];
    versus->SetAsCurrent(race);
    Storage::User().ProgressData().currentRace = race;
    Storage::User().ProgressData().currentRaceServerID = startedRace.empty() ? StartRace() : startedRace;
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::ReachedNode("", 1);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // pays cashPerRace
    const auto showResults = [finished](Row<DServerCall>, int) {
      RaceSettlement::SendCash(cashPerRace, engine::Then([finished](auto, int) { finished(); }));
    };
    const auto host = engine::SceneObject::Create("host")->Add<Timers>();
    host->StartRoutine(versus->SetRaceFinishedAsync(true, false, engine::Then(showResults)));
  }
  void ExpectAllRewardsOnce() const {
    const Value profile = AnswerTo(Calls().sessionWhoAmI(), {1});
    EXPECT_EQ(profile["items"]["c_Cash"].AsLong(), cashPerRace * races);
    EXPECT_EQ(int(profile["pendingCases"].Count()), races);
    EXPECT_EQ(profile["versus"]["Versus_4p"]["score"].AsLong(), points);
  }

  // ---- missions
  static void TakeMissions(const std::vector<std::string>& ids) {
    Value slots;
    for (size_t i = 0; i < ids.size(); ++i) slots.Set(std::to_string(i + 1), Value::Map{{"missionID", ids[i]}});
    AddMissions(slots);
  }
  static void TakeVersusMissions() {  // the first one counts wins, the second one points
    const char* const ids[] = {"VersusMission_02", "VersusMission_01"};
    Value slots;
    for (int slot = 0; slot < 2; ++slot) {
      const int required = MissionData(slot, DMission::GetMission(ids[slot]), -1, 1).Required();
      slots.Set(std::to_string(slot + 1), Value::Map{{"missionID", ids[slot]}, {"required", required}, {"difficulty", 1'000'000}});
    }
    AddMissions(slots);
  }
  static void ExpectMissionProgress(size_t slot, int progress) {
    const auto& mission = missions().GetMissions()[slot];
    EXPECT_EQ(mission->Progress(), std::min(progress, mission->Required()));
  }

 private:
  static void AddMissions(const Value& slots) {
    AnswerTo(Calls().missionsAdd(), {slots});
    missions().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  }
};
