#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>
#include "game/meta/events/EventInfo.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/assets/RemoteImages.h"

// The player's state in the leagues of a versus mode, and the next race with its opponents. The current league is always the one
// that the server sends.
//   VersusInfo.cpp        leagues, and the choice of the race
//   VersusOpponents.cpp   the search for opponents
class VersusInfo : public EventInfo {
 public:
  using Opponent = engine::Shared<OpponentLeaderboardData>;

  explicit VersusInfo(Row<DVersus> versus) : EventInfo(versus), mode(versus) {}
  void ParseServerData(const engine::Value& versusData) override;
  void UpdateRaceEndVersusData(const engine::Value& versusData);

  // ---- leagues
  int CurrentLeagueIndex() const { return currentLeagueIndex; }
  Row<DVersusLeague> CurrentLeague() const { return currentLeague; }
  Row<DVersusLeague> BestLeague() const { return bestLeague; }  // the best one that the player has reached; null if not sent
  std::vector<int> GetPointsPerPosition() const { return currentLeague ? currentLeague->pointsPerPosition : std::vector<int>(); }
  // Points that the server awards for a race. position: from 1; below 1, the player didn't finish.
  int64_t PointsFor(int position) const;
  int64_t ScoreChange() const { return scoreChange; }  // change of the score in the last race; reset once it has been shown
  int RankChange() const { return rankChange; }        // places lost in the last race; negative if the player has climbed
  void ResetScoreChange() { scoreChange = 0; }
  bool HasLeagueChanged() const;                                           // in the last race
  RemoteImageDatabase::Item LeagueImage(const std::string& league) const;  // from the server; null: use the game's own image

  // ---- the prize for reaching a league: first it is pending, then the player claims it, then the home screen shows it
  Row<DVersusLeague> PendingPrizeLeague() const { return pendingPrizeLeague; }  // null: no prize can be claimed
  void ClaimedPendingPrizeLeague() { PrizeClaimedLeague = std::exchange(pendingPrizeLeague, nullptr); }  // call it after the claim
  Row<DVersusLeague> PrizeClaimedLeague;  // league whose prize was claimed, until the home screen has shown it; null: none

  // ---- the next race: first the race is chosen, then the opponents are loaded
  void SetInitialVersusRace();
  // Unlike in other events, the result also depends on the previous race, which the device remembers, so that the same race rarely
  // comes twice in a row.
  Row<DRace> GetRaceFromSeed(int fromSeed) override;
  void LoadVersusOpponents(delegateLoaded callback);  // reports success even if a ghost can't be loaded: check HasOpponents
  void StopSearching();                               // without calling back
  const std::vector<Opponent>& Opponents() const { return opponents; }  // one opponent for each slot; may contain null
  bool HasOpponents() const { return hasOpponents; }
  bool UsingAIOpponents() const { return usingAIOpponents; }  // all are controlled by the computer
  // Returns the points of the computer opponent (AI) in this slot; 0 for players.
  int AIOpponentPoints(int slot) const { return size_t(slot) < aiOpponentPoints.size() ? aiOpponentPoints[slot] : 0; }
  bool ShouldAIBeEasy() const { return Score() < mode->pointsEnsureAI; }

  // ---- not called by the game yet
  bool IsCurrentLeagueFlagged() const;  // the bonus for reaching it was claimed
  void SetLeagueBonusClaimed(delegateLoaded callback);
  void VersusExpiredWhileRacing() { SetStartEndTimes(0, 0, 0); }  // clears the times, which ends the round

 private:
  Row<DVersusLeague> FindLeague(const engine::Value& name) const { return mode->GetLeague(name.AsText(), /*allowFallback=*/true); }
  void SetLeague(Row<DVersusLeague> league);
  void SetLeagues(const engine::Value& versusData);
  void ParseLeagueImages(const engine::Value& leagues);

  void ParseOpponents(Row<DServerCall> item, int error);
  void EndSearch(Row<DServerCall> item, int error);  // calls onOpponentsLoadedCallback
  void LoadPlayerOpponents(const engine::Value::List& players);
  bool SetupPlayerOpponent(const engine::Value& data, int slot);
  void SetupAIOpponent(int slot);
  void FillWithAI();
  int GetUniqueRandomAIIndex(int range) const;
  void OnGhostDataLoaded(const std::string& url, engine::Shared<DGhost> ghost);  // null: it couldn't be loaded
  void OnDownloadEnded();

  static constexpr const char* imagesFolderName = "VersusImages";
  Row<DVersus> mode;
  std::map<std::string, RemoteImageDatabase::Item> leagueImages;
  int currentLeagueIndex = 0;
  Row<DVersusLeague> currentLeague;
  Row<DVersusLeague> bestLeague;
  Row<DVersusLeague> pendingPrizeLeague;
  std::string highestFlaggedLeague;  // id of the best league whose bonus was claimed
  int64_t scoreChange = 0;
  int rankChange = 0;
  std::vector<Opponent> opponents;
  std::vector<int> aiOpponentPoints;  // points of the AI opponent in each slot; 0 for players
  bool hasOpponents = false;          // opponents were found, and no recording has failed to load
  bool usingAIOpponents = false;
  int downloadingOpponents = 0;
  int searchCount = 0;  // number of the current search, used to recognise responses to earlier searches
  delegateLoaded onOpponentsLoadedCallback;
};
