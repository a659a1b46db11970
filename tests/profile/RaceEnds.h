#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/interface/Template.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/race/RaceBench.h"

// The player has just won a race on the bench, and the server answers as the test specifies.
struct RaceEnds : testing::Test {
  using Value = engine::Value;
  using Request = GameServerDouble::Request;

  static constexpr int distance = 4321;  // m, driven by the player

  world::CapturedLog logged;
  GameServerDouble server;
  RaceBench bench;
  UserData& user = Storage::User();
  UserProgressData& progress = user.ProgressData();
  std::optional<int> error;  // of the last answer; nullopt: none yet
  delegateLoaded onAnswer{this, [this](Row<DServerCall>, int code) { error = code; }};

  RaceEnds() {
    Storage::ServerSettings().SetServerURL(server.Address());
    engine::Templates::Make("ui/UI", nullptr);
    bench.AddPlayer("civic");
    for (Tutorial step : {Tutorial::Training, Tutorial::VersusRace1, Tutorial::Upgrade, Tutorial::VersusRace2,
             Tutorial::EndlessTakedown, Tutorial::DailyDistance})
      user.TutorialData().SetTutorialComplete(step);
  }
  bool AwaitAnswer() {
    return world::Await([&] { return error.has_value(); });
  }
  // Sets everything up as at the finish of a race that the player has won.
  void SetUpFinish(Row<DGameMode> mode, Row<DRace> race) {
    mode->SetAsCurrent(race);
    progress.currentRace = race;
    progress.currentRaceServerID = "r1";
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    bench.player->GridPosition = 3;
    bench.player->FinishPosition = 0;
    bench.player->CrashCount = 2;
    GameEngine::lastPlayerPosition = distance;
  }
  // Has the server put these missions on the player's board, from the first slot on.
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
  int MissionProgress(size_t slot) const { return user.MissionsData().GetMissions().at(slot)->Progress(); }
  // Ends the race, and returns the results that the server received.
  Value Finish(Row<DGameMode> mode, bool wins = true) {
    error.reset();
    if (!wins) LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Failed);
    EXPECT_TRUE(world::Finish(mode->SetRaceFinishedAsync(wins, false, onAnswer)));
    EXPECT_TRUE(AwaitAnswer());
    return server.Sent("raceEnd");
  }
};
