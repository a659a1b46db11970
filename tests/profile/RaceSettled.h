#pragma once
#include <optional>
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

// A player with a real server, who wins versus races: StartRace, then Win. Each win brings a case, cash and points.
struct RaceSettled : testing::Test {
  using Value = engine::Value;

  const world::CapturedLog logged;

  // ---- the player
  static auto& Calls() { return Data_Common::ServerCalls(); }  // don't keep the reference: a restart replaces the calls
  static UserMissionsData& MissionsData() { return Storage::User().MissionsData(); }
  static engine::Shared<UserCarData> OwnCar() {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }

  // ---- sessions
  // Starts a session. In the first session, also creates the player.
  static void Begin() {
    AwaitSuccess([](auto callback) { Storage::User().InitUserAndServer(callback); });
    if (Storage::User().IsLoggedIn()) return;
    AwaitSuccess([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
    AwaitSuccess([](auto callback) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), callback); });
  }
  // Starts a session like Begin, but on another server than the game's own one.
  static void PlayOn(const std::string& serverAddress) {
    Storage::ServerSettings().SetServerURL(serverAddress);
    Begin();
  }
  // Sends the results that the server doesn't have yet, as the home screen does.
  static void ComeHome() {
    RaceSettlement::StartSettling();
    EXPECT_TRUE(world::Await([] { return !RaceSettlement::IsSending() && !IsCallRunning(Calls().sessionWhoAmI()); }));
  }
  // Runs frames, and gives the server time to answer in between.
  static void PlayWhileServerWorks(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  }
  void EndGame() {
    bench.reset();
    engine::Reset();
  }

  // ---- races
  static constexpr int cashPerRace = 100;
  static Row<DVersus> Versus() { return Data_Gameplay::Versus().Versus_4p(); }
  static Row<DRace> FirstRace() { return Versus()->leagues[0]->races[0]; }

  void StartRace() {
    const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {FirstRace()->id, Versus()->id, OwnCar()->GUID()})["raceID"];
    AnswerTo(Calls().raceStart_Versus(), {id, OwnCar()->GUID(), FirstRace()->LevelName(), /*opponents=*/nullptr});
    Storage::User().ProgressData().currentRaceServerID = id.AsText();
    bench.emplace();
  }
  // Wins the race, and begins to send the results, as the results screen does.
  void Win() {
    CountWin();
    bench->AddPlayer("civic")->FinishPosition = 0;  // the first place
    Versus()->SetAsCurrent(FirstRace());
    FinishFirst(FirstRace());
    SendResults();
  }
  bool canLeaveResults = false;  // true once the results of the last race have been sent

  // Sets the results of a won race that pays cashPerRace.
  static void FinishFirst(Row<DRace> race) {
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::ReachedNode(/*place=*/1);  // crosses the finish line
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // s, which pay cashPerRace
  }

  // ---- the rewards for all wins so far
  struct Wins {
    int races = 0;
    int points = 0;
  };
  Wins wins;

  void CountWin() {
    ++wins.races;
    wins.points += Versus()->GetLeagueByScore(wins.points)->pointsPerPosition[0];
  }
  void ExpectAllRewardsOnce() const {
    const Value profile = AnswerTo(Calls().sessionWhoAmI(), {/*full=*/1});
    EXPECT_EQ(profile["items"]["c_Cash"].AsLong(), cashPerRace * wins.races);
    EXPECT_EQ(int(profile["pendingCases"].Count()), wins.races);
    EXPECT_EQ(profile["versus"]["Versus_4p"]["score"].AsLong(), wins.points);
  }

  // ---- missions
  // Gives the player missions, in the slots from the first one on.
  static void TakeMissions(const std::vector<std::string>& ids) {
    Value slots;
    for (size_t i = 0; i < ids.size(); ++i) slots.Set(std::to_string(i + 1), Value::Map{{"missionID", ids[i]}});
    AddMissions(slots);
  }
  // Gives the player two missions: to win versus races, and to earn points in them.
  static void TakeVersusMissions() {
    AddMissions(Value::Map{{"1", HardestMission("VersusMission_02")}, {"2", HardestMission("VersusMission_01")}});
  }
  static void ExpectMissionToWin(int races) { ExpectProgress(/*slot=*/0, races); }
  static void ExpectMissionToEarn(int points) { ExpectProgress(/*slot=*/1, points); }

 private:
  void SendResults() {
    canLeaveResults = false;
    const auto showResults = [this](Row<DServerCall>, int) {
      RaceSettlement::SendCash(cashPerRace, engine::Then([this](auto, int) { canLeaveResults = true; }));
    };
    const auto resultsScreen = engine::SceneObject::Create("results")->Add<Timers>();  // any component
    resultsScreen->StartRoutine(
        Versus()->SetRaceFinishedAsync(/*didWin=*/true, /*firstTimeComplete=*/false, engine::Then(showResults)));
  }

  static void AddMissions(const Value& slots) {
    AnswerTo(Calls().missionsAdd(), {slots});
    MissionsData().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  }
  // Returns a mission at the highest difficulty, so that many races count for it.
  static Value HardestMission(const std::string& id) {
    const MissionData mission(/*slot=*/0, DMission::GetMission(id), /*seed=*/-1, /*difficulty=*/1);
    return Value::Map{{"missionID", id}, {"required", mission.Required()}, {"difficulty", int(MissionData::difficultyScale)}};
  }
  static void ExpectProgress(size_t slot, int progress) {
    const auto& mission = MissionsData().GetMissions()[slot];
    EXPECT_EQ(mission->Progress(), std::min(progress, mission->Required()));
  }

  std::optional<RaceBench> bench;  // of the last race; null before the first one
};
