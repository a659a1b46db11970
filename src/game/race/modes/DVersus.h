#pragma once
#include <string>
#include <vector>
#include "game/data/versus/DVersusLeague.h"
#include "game/race/modes/DGameMode.h"

class OpponentLeaderboardData;
class VersusInfo;

// Races in leagues against the replays of other players, or against AI drivers if the server decides so. A position that scores
// points in the player's league counts as a win.
class DVersus : public DGameMode {
 public:
  int numberOfOpponents = 0;
  bool fallbackToAI = false;                // the server may send generated opponents
  int pointsEnsureAI = 0;                   // score below which the AI opponents are easy
  std::vector<Row<DVersusLeague>> leagues;  // lowest first

  std::vector<engine::Shared<OpponentLeaderboardData>> opponents;  // opponents of the next race; entries may be null

  void Init() override;  // sets this mode on the races of its leagues
  eGameMode GameMode() const override { return eGameMode::Versus; }
  engine::Shared<VersusInfo> GetInfo();                                           // the player's progress; null before it is loaded
  Row<DVersusLeague> CurrentLeague();                                             // the player's league, or null
  int PositionsThatGivesCase();                                                   // last position that wins a case: 3 means 1 to 3
  Row<DVersusLeague> GetLeague(const std::string& id, bool allowFallback) const;  // fallback: the first league
  int GetLeagueIndex(Row<DVersusLeague> league) const;                            // 0 if not found
  Row<DVersusLeague> GetLeagueByScore(int score) const;                           // null below the first league
  // Index of the league with this score, from 0.
  int ReturnLeagueNumber(int score) const { return GetLeagueIndex(GetLeagueByScore(score)); }

  void SetAsCurrent(Row<DRace> race) override;  // uses the race that was selected for the player
  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return numberOfOpponents; }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;
  void BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin) override;
  void OnRaceCompletedReturned(Row<DServerCall> item, int error) override;
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  void ClearCurrentRaceData(Row<DRace> race) override {
    opponents.clear();
    DGameMode::ClearCurrentRaceData(race);
  }

  void GetRaceBonuses(Row<DRace>, int& cash, std::string& copy, bool /*firstWin*/) const override {
    cash = 0;
    copy.clear();
  }
  // Called once after the race, since it also advances the tutorial of versus races.
  void GetRewardCaseData(Row<DRace>, bool /*firstWin*/, int racePosition, eCaseType& caseType, Row<DCase>& specificCase) override;
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int racePosition) override;
  bool PaysLosers() const override { return true; }
  void SetPendingCase(eCaseType caseType) override;
  void SetPendingCase(Row<DCase> dCase) override;

  // ---- not called by the game yet
  Row<DCase> GetRewardCase(int index);  // the case that the current league awards for a position (from 0); null if there is none

 private:
  int PointsIndex(VersusInfo& state) const;  // place from 1 of the first AI opponent with its assigned points; 0: none
  bool HasScored(bool didWin);               // true if the player's place scores points; didWin counts only if there is no car
};
