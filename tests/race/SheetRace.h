#pragma once
#include <algorithm>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/events/LadderEventRaces.h"
#include "game/data/sheets/events/LeaderboardEventRaces.h"
#include "game/data/sheets/gameplay/ChallengeRaces.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/modes/DTraining.h"
#include "game/race/opponents/AISteering.h"
#include "tests/Variables.h"
#include "tests/race/WholeRace.h"

// A race from the data sheets, driven by the AI by default. Changes the race's row in the loaded sheets.
struct SheetRace : WholeRace {
  // ---- the races of all sheets

  static constexpr size_t maxRaces = 460;  // slightly above the number of races; Numbers() needs it before the sheets are read
  static std::vector<engine::Row<DRace>> All() {
    std::vector<engine::Row<DRace>> races;
    const auto add = [&](auto& sheet) {
      for (engine::Row<DRace> race : sheet.template As<DRace>())
        if (!race->level.empty()) races.push_back(race);
    };
    add(Data_Gameplay::TrainingRaces());
    add(Data_Missions::MissionRaces());
    add(Data_Series::SeriesRaces());
    add(Data_Gameplay::VersusRaces());
    add(Data_Gameplay::ChallengeRaces());
    add(Data_Events::ChainEventRaces());
    add(Data_Events::LadderEventRaces());
    add(Data_Events::LeaderboardEventRaces());
    if (races.size() > maxRaces)
      throw std::length_error("there are more races than SheetRace::maxRaces: the last ones would go untested");
    return races;
  }
  static DRace& Named(const std::string& id) {
    for (engine::Row<DRace> race : All())
      if (race->id == id) return *race;
    throw std::invalid_argument("unknown race: " + id);
  }

  // Parameters for tests of all races. They are created before the sheets are read, so the last numbers have no race.
  static auto Numbers() { return testing::Range(0, int(maxRaces)); }
  // Returns the race with this number, or null.
  static engine::Row<DRace> Numbered(int number) {
    const std::vector<engine::Row<DRace>> races = All();
    return size_t(number) < races.size() ? races[size_t(number)] : nullptr;
  }

  // ---- this race. Change its options before the start.

  DRace& row;                                       // the rules of the race
  const bool isCarLent = !row.carOverride.empty();  // the race lends the player a car, so the next two options have no effect
  std::string car = "Car=" + TextVariable("CAR", "gtx");
  int carLevel = 5;                            // upgrade level
  std::optional<int> playerPI;                 // performance index of the player's car; unset: the one for which the race is made
  float difficulty = .5f;                      // of a mission's race, from 0 to 1
  std::vector<engine::Shared<DGhost>> ghosts;  // recorded drives to race against

  explicit SheetRace(DRace& race) : WholeRace({.rivals = 0}), row(race) {}

  // Returns the performance index of the car that the player drives.
  int PIOfCar() const {
    const KovraEngine::Vehicles::VehicleDescriptor descriptor(isCarLent ? row.carOverride : car);
    const int level = isCarLent ? row.carOverrideUpgrade : carLevel;
    return DUpgradeData::GetUpgradeData(descriptor.CarData())->CalculatePI(level);
  }
  void FitRivalsToCar() { row.IdealPI = PIOfCar(); }
  // Adds three rivals with cars as good as the player's, as in the versus races of the menus. The AI drives them.
  void AddEqualRivals(int seed) {
    constexpr int maxDifference = 10;  // between the performance indices
    for (int i = 0; i < 3; ++i) {
      const auto opponent = OpponentLeaderboardData::GenerateAIOpponent(
          PIOfCar(), *Data_Gameplay::OpponentSet().Versus_AI(), seed + i, /*score=*/0, -maxDifference, maxDifference);
      ghosts.push_back(opponent->Ghost());
    }
  }

  // ---- the start. The seed determines the road and the rivals.

  // Returns another seed in each run of the tests, unless --gtest_random_seed specifies it.
  static int RandomSeed() { return testing::UnitTest::GetInstance()->random_seed(); }

  // Returns false if the race doesn't start, like all of the following functions.
  bool StartWithIntro(int seed = 3) {
    constexpr int minPlayerPI = 300;  // some rows have no PI
    PrepareRow(seed);
    const int PI = std::max(playerPI.value_or(row.IdealPI), minPlayerPI);
    const auto player = engine::MakeShared<DGhost>(
        /*userID=*/0, /*userName=*/"", KovraEngine::Vehicles::VehicleDescriptor(row.carOverride), PI);
    if (!world::Finish(race->SetupRaceAsync(&row, player, ghosts, seed))) return false;
    race->StartRace();
    return true;
  }
  // Starts the race without its intro, and waits until it runs.
  bool StartAndWait(int seed = 3) {
    row.introType = "none";
    return StartWithIntro(seed) && WaitUntilRunning();
  }
  bool WaitUntilRunning() {
    if (!PlayUntil(ENGINESTATE::running, 40)) return false;
    if (race->useAIPlayer) Player().SwitchToAiControlled();
    return true;
  }

  // Does the same as StartAndWait, but with low difficulty, and against rivals as good as the car.
  enum class Driver { AI, SimulatedPlayer };
  bool StartFairRace(Driver driver, int seed) {
    race->useAIPlayer = driver == Driver::AI;
    difficulty = .1f;
    FitRivalsToCar();
    if (!StartAndWait(seed)) return false;
    engine::Random::Seed(uint64_t(seed));  // for the simulated player's steering errors
    return true;
  }
  bool StartForSimulatedPlayer(int seed = RandomSeed()) { return StartFairRace(Driver::SimulatedPlayer, seed); }

  // ---- driving

  // Returns the time limit for driving the race in a test, in s.
  float MaxTime() const { return row.IsModeEndlessDistance() ? 600 : 200; }
  // Brakes if a lesson waits until the player brakes.
  void BrakeIfAsked() const {
    const auto lesson = race->CurrentScriptedSequence();
    if (lesson && lesson->waitFlag == SEQUENCE_WAIT_FLAG::tutorial_brake) Player().Handling()->ApplyManualBrakes();
  }

 private:
  // Sets the fields of the row that the game sets before a race, such as the car and the opponents.
  void PrepareRow(int seed) {
    constexpr int minMissionPI = 500;  // some rows have no PI
    if (auto* mission = dynamic_cast<DMissionRace*>(&row))
      mission->SetMissionParameters(difficulty, seed, std::max(mission->IdealPI, minMissionPI));
    if (!isCarLent) {
      row.carOverride = car;
      row.carOverrideUpgrade = carLevel;
    }
    row.SetupOpponents();
    if (!row.gameMode) row.gameMode = DTraining::Training();  // some rules apply only within a game mode
  }
};
