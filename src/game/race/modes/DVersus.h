#pragma once
#include "game/data/versus/DVersusLeague.h"
#include "game/race/modes/DGameMode.h"

class OpponentLeaderboardData;
class VersusInfo;

// Races against the recordings of other players, or against the computer if the server wants it so, in leagues. A place that
// scores points in the player's league is a win.
class DVersus : public DGameMode {
 public:
  int numberOfOpponents = 0;
  bool fallbackToAI = false;                // the server may send made-up opponents
  int pointsEnsureAI = 0;                   // below this score they are easy
  std::vector<Row<DVersusLeague>> leagues;  // the lowest first

  std::vector<engine::Shared<OpponentLeaderboardData>> opponents;  // of the race about to start; some may be none

  void Init() override;  // links the races of its leagues to it
  eGameMode GameMode() const override { return eGameMode::Versus; }
  engine::Shared<VersusInfo> GetInfo();                                           // how the player stands in it; none: not yet
  Row<DVersusLeague> CurrentLeague();                                             // the player's; none
  int PositionsThatGivesCase();                                                   // the last place that does, from 1
  Row<DCase> GetRewardCase(int racePosition);                                     // from 0; none
  Row<DVersusLeague> GetLeague(const std::string& id, bool allowFallback) const;  // else the first one
  int GetLeagueIndex(Row<DVersusLeague> league) const;                            // 0: not in it
  Row<DVersusLeague> GetLeagueByScore(int score) const;                           // none: below the first one
  int ReturnLeagueNumber(int score) const { return GetLeagueIndex(GetLeagueByScore(score)); }

  void SetAsCurrent(Row<DRace> race) override;  // the race that was chosen for the player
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

  void GetRaceBonuses(Row<DRace>, int& cash, std::string& copy, bool) const override {
    cash = 0;
    copy.clear();
  }
  // a tutorial goes on by it
  void GetRewardCaseData(Row<DRace>, bool, int racePosition, eCaseType& caseType, Row<DCase>& specificCase) override;
  bool WouldWinningGiveCase(Row<DRace>, bool, int racePosition) override;
  bool PaysLosers() const override { return true; }
  void SetPendingCase(eCaseType caseType) override;
  void SetPendingCase(Row<DCase> dCase) override;

 private:
  bool HasScored(bool didWin);
};
