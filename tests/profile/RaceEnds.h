#pragma once
#include "engine/interface/Template.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"
#include "tests/race/RaceBench.h"

// A player at the end of a race: call SetUpFinish, and then Finish or SendResults.
struct RaceEnds : Player {
  using RaceResult = ENUM_RaceResultType;

  static constexpr const char* raceId = "r1";  // the server's id of each race

  // The player's results, unless a test changes them after SetUpFinish. Places count from 1.
  static constexpr int gridPlace = 4;
  static constexpr int finishPlace = 1;
  static constexpr int crashes = 2;
  static constexpr int distance = 4321;  // m

  RaceBench bench;
  UserProgressData& progress = User().ProgressData();
  const engine::Shared<UserCarData> car = engine::MakeShared<UserCarData>("guid-1", "civic");  // a car of the player

  RaceEnds() {
    engine::Templates::Make("ui/UI", nullptr);  // for messages about errors
    bench.AddPlayer("civic");
    User().TutorialData().SetAllTutorialsAsCompleted();
    Answer("raceStart", Value::Map{{"raceID", raceId}});
  }

  static void StartRace(Row<DGameMode> mode, Row<DRace> race) {
    mode->SetAsCurrent(race);
    AwaitSuccess([&](auto callback) { mode->StartRace(callback); });
  }
  // Sets everything up as at the end of a race. StartRace isn't required before.
  void SetUpFinish(Row<DGameMode> mode, Row<DRace> race, RaceResult result = RaceResult::Won) {
    mode->SetAsCurrent(race);
    progress.currentRaceServerID = raceId;
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::SetLastRaceResult(result);
    bench.player->GridPosition = gridPlace - 1;
    bench.player->FinishPosition = finishPlace - 1;
    bench.player->CrashCount = crashes;
    GameEngine::lastPlayerPosition = distance;
  }
  // Sends the results to the server. Returns the error code that the game's mode reports once the server has answered.
  static int SendResults(Row<DGameMode> mode) {
    return AwaitAnswer([&](auto callback) {
      const bool hasWon = LevelGoalCheck::WonLastRace();
      EXPECT_TRUE(world::Finish(mode->SetRaceFinishedAsync(hasWon, /*firstTimeComplete=*/false, callback)));
    });
  }
  // Like SendResults, but returns the results that the server has received.
  Value Finish(Row<DGameMode> mode) {
    SendResults(mode);
    return Sent("raceEnd");
  }
};
