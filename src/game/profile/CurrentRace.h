#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/Enums.h"

class DGameMode;
class DGhost;
class DLadderRound;
class DPowerup;
class DRace;
class MissionData;
class UserCarData;

// The race that the player has chosen, drives or has just finished. Set by the game modes, the race loader and the result screens;
// not stored.
struct CurrentRace {
  ::eGameMode eGameMode = ::eGameMode::None;
  Row<DGameMode> currentGameMode;
  Row<DGameMode> previousGameMode;
  Row<DLadderRound> currentLadderRound;
  Row<DRace> currentRace;
  Row<DRace> previousRace;
  engine::Shared<MissionData> currentMission;  // null: the race isn't part of a mission

  std::string currentRaceServerID;  // id that the server sent when the race started
  std::string previousRaceServerID;
  bool IsServerAwareOfRace() const { return !currentRaceServerID.empty(); }

  int64_t currentRoundGracePeriodEnds = 0;  // ticks, until which the race's result counts; 0: it always does
  bool raceEndedByGracePeriod = false;
  bool IsPastRoundGracePeriod() const;

  std::vector<Row<DPowerup>> racePowerups;
  int extendersUsed = 0;  // in this race
  bool wasLastRaceFirstWin = false;
  bool didWinRaceSinceMenu = false;

  // ---- not set by the game yet: high-stakes races, driven for the opponent's car (highStakesSlips) or for cash
  engine::Shared<DGhost> highStakesOpponent;
  bool highStakesSlips = false;
  int highStakesCash = 0;
  std::string highStakesOpponentCar;
  engine::Shared<UserCarData> highStakesUserCarData;
};
