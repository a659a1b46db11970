#pragma once
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>
#include "engine/interface/Template.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/race/RaceBench.h"

// A player at the finish of a race. Call SetUpFinish, and then Finish. The server answers as the test specifies.
struct RaceEnds : testing::Test {
  using Value = engine::Value;
  using Request = GameServerDouble::Request;

  static constexpr const char* raceId = "r1";                  // the server's id of the race
  static constexpr int distance = 4321;                        // m, driven by the player
  static constexpr int gridPlace = 4, place = 1, crashes = 2;  // places count from 1

  world::CapturedLog logged;
  GameServerDouble server;
  RaceBench bench;
  UserData& user = Storage::User();
  UserProgressData& progress = user.ProgressData();
  std::optional<int> error;  // error code of the last answer; nullopt: no answer yet
  delegateLoaded onAnswer{this, [this](Row<DServerCall>, int code) { error = code; }};
  const engine::Shared<UserCarData> car = engine::MakeShared<UserCarData>("guid-1", "civic");  // a car of the player

  RaceEnds() {
    Storage::ServerSettings().SetServerURL(server.Address());
    engine::Templates::Make("ui/UI", nullptr);
    bench.AddPlayer("civic");
    user.TutorialData().SetAllTutorialsAsCompleted();
  }
  bool WaitForAnswer() {  // false if none arrives
    return world::Await([&] { return error.has_value(); });
  }
  void StartRace(Row<DGameMode> mode) {
    error.reset();
    mode->StartRace(onAnswer);
    EXPECT_TRUE(WaitForAnswer());
  }
  // Sets everything up as at the finish of a race that the player has won. For a defeat, call SetDefeat afterwards.
  void SetUpFinish(Row<DGameMode> mode, Row<DRace> race) {
    mode->SetAsCurrent(race);
    progress.currentRace = race;
    progress.currentRaceServerID = raceId;
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    bench.player->GridPosition = gridPlace - 1;
    bench.player->FinishPosition = place - 1;
    bench.player->CrashCount = crashes;
    GameEngine::lastPlayerPosition = distance;
  }
  static void SetDefeat() { LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Failed); }
  // Has the server put these missions on the player's board, from the first slot on. Call it before server.SetAnswer, since it
  // replaces the server's answer.
  void FillBoard(const std::vector<std::string>& ids) {
    Value::Map slots;
    for (size_t i = 0; i < ids.size(); ++i) slots[std::to_string(i + 1)] = Value::Map{{"missionID", ids[i]}};
    const Value missions = Value::Map{{"status", "ok"}, {"missionsMeta", Value::Map{{"missions", slots}}}};
    server.SetAnswer([missions](const Request& request) { return GameServerDouble::Ok(request, missions.AsMap()); });
    UserMissionsData& board = user.MissionsData();
    board.LoadLocalCache();  // frees all slots
    AnswerTo(Data_Common::ServerCalls().missionsGet(), {});
    board.ParseMissionsData(Data_Common::ServerCalls().missionsGet(), ErrorCode::SUCCESS);
    server.SetAnswer([](const Request& request) { return GameServerDouble::Ok(request); });
  }
  int ProgressOf(const std::string& mission) const {
    for (auto& held : user.MissionsData().GetMissions())
      if (held && held->Mission()->id == mission) return held->Progress();
    throw std::invalid_argument("the player doesn't have the mission " + mission);
  }
  // Ends the race, and returns the results that the server received.
  Value Finish(Row<DGameMode> mode) {
    error.reset();
    const bool wins = LevelGoalCheck::WonLastRace();
    EXPECT_TRUE(world::Finish(mode->SetRaceFinishedAsync(wins, onAnswer)));
    EXPECT_TRUE(WaitForAnswer());
    return server.Sent("raceEnd");
  }
};
