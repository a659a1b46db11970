#pragma once
#include <algorithm>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/events/LadderEventRaces.h"
#include "game/data/sheets/events/LeaderboardEventRaces.h"
#include "game/data/sheets/gameplay/ChallengeRaces.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/modes/DTraining.h"
#include "game/race/opponents/AISteering.h"
#include "tests/race/WholeRace.h"

// A race from the data sheets, with the AI at the wheel by default.
struct SheetRace : WholeRace {
  DRace& row;                                // the row with its rules
  std::string car = "Car=" + SelectedCar();  // unless the race lends one
  int carLevel = 5;
  int playerPI = 0;                            // 0: the race's ideal PI
  float difficulty = .5f;                      // of a mission's race, 0 to 1
  std::vector<engine::Shared<DGhost>> ghosts;  // recorded drives to race against

  // ---- choosing a race
  static constexpr size_t maxRaces = 460;  // upper limit for their number, see Numbers()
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
  // Parameters for tests of all races. They are created before the sheets are read, so the last numbers have no race.
  static auto Numbers() { return testing::Range(0, int(maxRaces)); }
  static DRace& Named(const std::string& id) {
    for (engine::Row<DRace> race : All())
      if (race->id == id) return *race;
    throw std::invalid_argument("unknown race: " + id);
  }

  static std::string SelectedCar() {  // VEXA_ROAD_CAR selects the car in long tests
    const char* const selected = getenv("VEXA_ROAD_CAR");
    return selected ? selected : "gtx";
  }

  explicit SheetRace(DRace& race) : WholeRace({.rivals = 0}), row(race) {}
  bool IsCarLent() const { return !row.carOverride.empty(); }
  int PIOfCar() const {
    return DUpgradeData::GetUpgradeData(KovraEngine::Vehicles::VehicleDescriptor(IsCarLent() ? row.carOverride : car).CarData())
        ->CalculatePI(IsCarLent() ? row.carOverrideUpgrade : carLevel);
  }
  void FitRivalsToCar() { row.IdealPI = PIOfCar(); }

  // ---- starting it
  // Starts the race without its intro, and waits until it runs.
  bool StartAndWait(int seed = 3) {
    row.introType = "none";
    return Start(seed) && WaitUntilRunning();
  }
  bool Start(int seed = 3) {  // including its opening cinematic, if there is one
    if (auto* mission = dynamic_cast<DMissionRace*>(&row))
      mission->SetMissionParameters(difficulty, seed, std::max(mission->IdealPI, 500));
    if (!IsCarLent()) {  // no car has been selected
      row.carOverride = car;
      row.carOverrideUpgrade = carLevel;
    }
    row.SetupOpponents();
    if (!row.gameMode) row.gameMode = DTraining::Training();  // some rules apply only within a game mode
    const auto player = engine::MakeShared<DGhost>(
        0, "", KovraEngine::Vehicles::VehicleDescriptor(row.carOverride), std::max(playerPI ? playerPI : row.IdealPI, 300));
    if (!world::Finish(race->SetupRaceAsync(&row, player, ghosts, seed))) return false;
    race->StartRace();
    return true;
  }
  // Starts the race for a simulated player, against rivals as good as the car. Different seeds give different runs.
  bool StartForSimulatedPlayer(int seed = 3 + testing::UnitTest::GetInstance()->random_seed()) {
    race->useAIPlayer = false;
    difficulty = .1f;
    FitRivalsToCar();
    if (!StartAndWait(seed)) return false;
    engine::Random::Seed(uint64_t(seed));
    return true;
  }
  bool WaitUntilRunning() {  // waits until the race runs
    if (!PlayUntil(ENGINESTATE::running, 40)) return false;
    if (race->useAIPlayer) Player().SwitchToAiControlled();
    return true;
  }

  // ---- driving
  // Brakes if a lesson waits for that.
  void BrakeIfAsked() {
    const auto lesson = race->CurrentScriptedSequence();
    if (lesson && lesson->waitFlag == SEQUENCE_WAIT_FLAG::tutorial_brake) Player().Handling()->ApplyManualBrakes();
  }
  // Makes the AI ram the next target, and boost to reach it.
  void Hunt() {
    constexpr float aimingDistance = 60, rammingDistance = 45;  // m
    KovraEngine::DriftCar& player = Player();
    const engine::Ref<KovraEngine::AISteering> driver = player.Navigator();
    driver->targetingMode = KovraEngine::TARGETING_MODE::trackNodes;
    for (auto& rival : race->CarManager()->GetRivalCarsNonAlloc()) {
      const float distance = rival && !rival->IsDead() ? rival->TrackProgress() - player.TrackProgress() : 0;
      if (distance <= 0) continue;
      const float minBoost = distance < rammingDistance ? .2f : .6f;  // players save boost for the hit
      if (player.Handling()->BoostMeter() > minBoost) player.Handling()->TriggerBoost();
      if (distance >= aimingDistance) continue;
      driver->targetingMode = KovraEngine::TARGETING_MODE::objectTarget;
      return driver->SetTargetTransform(rival->object->Transform());
    }
  }
};
