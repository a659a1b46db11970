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
  ::eGameMode eGameMode = ::eGameMode::None;  // the same as currentGameMode->GameMode(), such as Challenge
  Row<DGameMode> currentGameMode;             // the game mode itself, such as one of the challenges
  Row<DGameMode> previousGameMode;
  Row<DLadderRound> currentLadderRound;  // null: the race isn't part of a series
  Row<DRace> currentRace;
  Row<DRace> previousRace;
  engine::Shared<MissionData> currentMission;  // null: the race isn't part of a mission

  std::string currentRaceServerID;  // id that the server sent when the race started
  std::string previousRaceServerID;
  bool IsServerAwareOfRace() const { return !currentRaceServerID.empty(); }

  // Results still count for some minutes after the end of the event's round. This is the grace period.
  int64_t currentRoundGracePeriodEnds = 0;  // ticks; 0: the race has no such limit
  bool raceEndedByGracePeriod = false;      // the game has ended the race at that time
  bool IsPastRoundGracePeriod() const;

  std::vector<Row<DPowerup>> racePowerups;
  int extendersUsed = 0;             // in this race
  bool wasLastRaceFirstWin = false;  // the player has won the last race, for the first time
  bool didWinRaceSinceMenu = false;  // since the race was chosen, the player has won a race that was never won before

  // ---- not set by the game yet: high-stakes races. The winner gets the loser's car (highStakesSlips) or cash.
  engine::Shared<DGhost> highStakesOpponent;
  bool highStakesSlips = false;
  int highStakesCash = 0;
  std::string highStakesOpponentCar;
  engine::Shared<UserCarData> highStakesUserCarData;
};
