#pragma once
#include <string>
#include <vector>
#include "game/data/versus/DVersusLeague.h"
#include "game/race/modes/DGameMode.h"

class OpponentLeaderboardData;
class VersusInfo;

// Races in leagues against the replays of other players, or against AI drivers if the server decides so. They pay in cases and
// points, not in cash. The server counts each place that scores points as a win; the screen shows a victory for each place that
// wins a case.
class DVersus : public DGameMode {
 public:
  // ---- columns of the data sheet
  int numberOfOpponents = 0;
  bool fallbackToAI = false;                // the server may send generated opponents
  int pointsEnsureAI = 0;                   // score below which the AI opponents are easy
  std::vector<Row<DVersusLeague>> leagues;  // lowest first

  std::vector<engine::Shared<OpponentLeaderboardData>> opponents;  // opponents of the next race; entries may be null

  void Init() override;  // sets this mode on the races of its leagues
  eGameMode GameMode() const override { return eGameMode::Versus; }
  engine::Shared<VersusInfo> GetInfo();  // the player's progress; null before it is loaded

  // ---- leagues
  Row<DVersusLeague> CurrentLeague();  // the player's league, or null
  // Returns the league with this id. If there is none, returns the first league if allowFallback is set, else null.
  Row<DVersusLeague> GetLeague(const std::string& id, bool allowFallback = false) const;
  Row<DVersusLeague> GetLeagueByScore(int score) const;  // null below the first league
  int GetLeagueIndex(Row<DVersusLeague> league) const;   // 0, the lowest league, if not found
  // Index of the league with this score, from 0. Scores below the first league also give 0.
  int ReturnLeagueNumber(int score) const { return GetLeagueIndex(GetLeagueByScore(score)); }

  // ---- the race
  void SetAsCurrent(Row<DRace> race) override;  // if the server has drawn a race, makes that race current instead
  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return numberOfOpponents; }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  void ClearCurrentRaceData(Row<DRace> race) override;

  // ---- rewards. Positions count from 1; -1: the player has given up.
  int PositionsThatGivesCase();  // the last position that wins a case
  RaceBonus GetRaceBonuses(Row<DRace>, bool /*firstWin*/) const override { return {}; }
  // Call it only once for each race, since it also advances the tutorial of versus races.
  RewardCase GetRewardCaseData(Row<DRace>, bool /*firstWin*/, int racePosition) override;
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int racePosition) override;
  // These functions also send the player's league to the server, since the league's bonus improves the case.
  void SetPendingCase(eCaseType caseType) override;
  void SetPendingCase(Row<DCase> dCase) override;

  // ---- not called by the game yet
  Row<DCase> GetRewardCase(int index);  // the case that the current league awards for a position (from 0); null if there is none

 protected:
  void BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin) override;
  void OnRaceCompletedReturned(Row<DServerCall> call, int error) override;
  bool PaysLosers() const override { return true; }
};
