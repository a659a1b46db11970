#pragma once
#include <cstdint>
#include <map>
#include <memory>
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
class VersusInfo : public EventInfo, public std::enable_shared_from_this<VersusInfo> {
 public:
  using Opponent = engine::Shared<OpponentLeaderboardData>;

  explicit VersusInfo(Row<DVersus> versus) : EventInfo(versus), mode(versus) {}
  void ParseServerData(const engine::Value& versusData) override;
  void UpdateRaceEndVersusData(const engine::Value& versusData);  // versusData: from the server's answer to a race's result

  // ---- leagues
  int CurrentLeagueIndex() const { return currentLeagueIndex; }
  Row<DVersusLeague> CurrentLeague() const { return currentLeague; }  // null before the server has sent it
  Row<DVersusLeague> BestLeague() const { return bestLeague; }        // the best one that the player has reached; null if not sent
  RemoteImageDatabase::Item LeagueImage(const std::string& league) const;  // from the server; null: use the game's own image

  // ---- points
  std::vector<int> GetPointsPerPosition() const { return currentLeague ? currentLeague->pointsPerPosition : std::vector<int>(); }
  // Points that the server awards for a race. position: from 1; below 1, the player didn't finish.
  int64_t PointsFor(int position) const;
  int64_t ScoreChange() const { return scoreChange; }  // change of the score in the last race; reset once it has been shown
  void ResetScoreChange() { scoreChange = 0; }
  int RankChange() const { return rankChange; }  // places lost in the last race; negative if the player has climbed
  bool HasLeagueChanged() const;                 // in the last race

  // ---- the prize for reaching a league: first it is pending, then the player claims it, then the league's card celebrates it
  Row<DVersusLeague> PendingPrizeLeague() const { return pendingPrizeLeague; }  // null: no prize can be claimed
  // Marks the pending prize as claimed. Called once the server has confirmed the claim.
  void ClaimedPendingPrizeLeague() { PrizeClaimedLeague = std::exchange(pendingPrizeLeague, nullptr); }
  Row<DVersusLeague> PrizeClaimedLeague;  // league whose prize was just claimed; its card sets this to null when it celebrates

  // ---- the next race: first the race is chosen, then the opponents are loaded
  void SetInitialVersusRace();
  // Unlike in other events, the result also depends on the previous race, which the device remembers, so that the same race rarely
  // comes twice in a row.
  Row<DRace> GetRaceFromSeed(int fromSeed) override;
  void LoadVersusOpponents(delegateLoaded callback);  // reports success even if a ghost can't be loaded: check HasOpponents
  void StopSearching();                               // without calling back

  // ---- the result of the search
  bool HasOpponents() const { return hasOpponents; }
  const std::vector<Opponent>& Opponents() const { return opponents; }  // one opponent for each slot; may contain null
  bool UsingAIOpponents() const { return usingAIOpponents; }            // all are controlled by the computer
  // Returns the points of the computer opponent (AI) in this slot; 0 for players.
  int AIOpponentPoints(int slot) const { return size_t(slot) < aiOpponentPoints.size() ? aiOpponentPoints[slot] : 0; }

  // ---- not called by the game yet
  bool IsCurrentLeagueFlagged() const;                  // the player has seen the bonus of the current league, or of a better one
  void SetLeagueBonusClaimed(delegateLoaded callback);  // stores on the server that the player has seen the current league's bonus
  void VersusExpiredWhileRacing() { SetStartEndTimes(0, 0, 0); }  // clears the times, which ends the round

 private:
  // ---- leagues
  void ParseRound(const engine::Value& versusData);
  void ParseStanding(const engine::Value& versusData);
  void ParseLeagueImages(const engine::Value& leagues);
  void SetLeagues(const engine::Value& versusData);
  void SetLeague(Row<DVersusLeague> league);
  Row<DVersusLeague> FindLeagueOrFirst(const std::string& id) const;  // the first league if there is none with this id

  static constexpr const char* imagesFolderName = "VersusImages";
  Row<DVersus> mode;
  std::map<std::string, RemoteImageDatabase::Item> leagueImages;  // by league id
  int currentLeagueIndex = 0;
  Row<DVersusLeague> currentLeague;
  Row<DVersusLeague> bestLeague;
  Row<DVersusLeague> pendingPrizeLeague;
  std::string highestFlaggedLeague;  // id of the league whose bonus the player has seen last
  int64_t scoreChange = 0;
  int rankChange = 0;

  // ---- the search for opponents
  void ParseOpponents(Row<DServerCall> item, int error);
  void EndSearch(Row<DServerCall> item, int error);  // calls onOpponentsLoadedCallback
  void LoadPlayerOpponents(const engine::Value::List& players);
  bool SetupPlayerOpponent(const engine::Value& data, int slot);
  void OnGhostDataLoaded(const std::string& url, engine::Shared<DGhost> ghost);  // null: it couldn't be loaded
  void OnDownloadEnded();
  void FillWithAI();
  void SetupAIOpponent(int slot);
  bool ShouldAIBeEasy() const { return Score() < mode->pointsEnsureAI; }
  int AIHandicap() const;
  int GetUniqueRandomAIIndex(int range) const;

  std::vector<Opponent> opponents;
  std::vector<int> aiOpponentPoints;  // points of the AI opponent in each slot; 0 for players
  bool hasOpponents = false;          // opponents were found, and no recording has failed to load
  bool usingAIOpponents = false;
  int downloadingOpponents = 0;  // recordings that are being downloaded
  int searchCount = 0;           // number of the current search, used to recognise responses to earlier searches
  delegateLoaded onOpponentsLoadedCallback;
};
