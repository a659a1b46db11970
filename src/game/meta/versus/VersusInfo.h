#pragma once
#include <map>
#include "game/meta/events/EventInfo.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/assets/RemoteImages.h"

// How the player stands in the leagues of a versus mode, and the race and the opponents that were found for them. The league
// is always the one that the server names.
class VersusInfo : public EventInfo {
 public:
  using Opponent = engine::Shared<OpponentLeaderboardData>;

  explicit VersusInfo(Row<DVersus> versus) : EventInfo(versus), mode(versus) {}
  void ParseServerData(const engine::Value& versusData) override;
  void UpdateRaceEndVersusData(const engine::Value& versusData);

  // ---- leagues
  int CurrentLeagueIndex() const { return currentLeagueIndex; }
  Row<DVersusLeague> CurrentLeague() const { return currentLeague; }
  Row<DVersusLeague> BestLeague() const { return bestLeague; }                  // none: the server has named none
  Row<DVersusLeague> PendingPrizeLeague() const { return pendingPrizeLeague; }  // its prize waits; none
  Row<DVersusLeague> PrizeClaimedLeague;                                        // its prize was just claimed
  void ClaimedPendingPrizeLeague() { PrizeClaimedLeague = std::exchange(pendingPrizeLeague, nullptr); }
  std::vector<int> GetPointsPerPosition() const { return currentLeague ? currentLeague->pointsPerPosition : std::vector<int>(); }
  int64_t PointsFor(int place) const;                  // that the server gives; from 1, below: the race wasn't finished
  int64_t ScoreChange() const { return scoreChange; }  // by the last race, until it was shown
  int RankChange() const { return rankChange; }
  void ResetScoreChange() { scoreChange = 0; }
  bool HasLeagueToShow() const;         // another one, by that change
  bool IsCurrentLeagueFlagged() const;  // its bonus was claimed
  void SetLeagueBonusClaimed(delegateLoaded callback);
  RemoteImageDatabase::Item LeagueImage(const std::string& league) const {  // that the server has for it; none: the game's own
    const auto found = leagueImages.find(league);
    return found == leagueImages.end() ? nullptr : found->second;
  }

  // ---- the next race: first it is chosen, then come the opponents
  void SetInitialVersusRace();
  void VersusExpiredWhileRacing() { SetStartEndTimes(0, 0, 0); }  // it is no longer in progress
  Row<DRace> GetRaceFromSeed(int fromSeed) override;              // not the last one again, if it can be helped
  void LoadVersusOpponents(delegateLoaded callback);              // -1 also when a recording failed: then HasOpponents says no
  void StopSearching();                                           // nobody hears of it any more
  const std::vector<Opponent>& Opponents() const { return opponents; }  // a slot for each; some may be none
  bool HasOpponents() const { return hasOpponents; }
  bool UsingAIOpponents() const { return usingAIOpponents; }  // all are the computer's
  int AIOpponentPoints(int slot) const { return size_t(slot) < aiOpponentPoints.size() ? aiOpponentPoints[slot] : 0; }
  bool ShouldAIBeEasy() const { return Score() < mode->pointsEnsureAI; }

 private:
  Row<DVersusLeague> FindLeague(const engine::Value& name) const { return mode->GetLeague(name.AsText(), true); }
  void SetLeague(Row<DVersusLeague> league);
  void SetTier(const engine::Value& versusData);
  void ParseLeagueImages(const engine::Value& leagues);
  void ParseOpponents(Row<DServerCall> item, int error);
  bool SetupPlayerOpponent(const engine::Value& data, int slot);
  void SetupAIOpponent(int slot);
  void FillWithAI();
  int GetUniqueRandomAIIndex(int range) const;
  void OnGhostDataLoaded(const std::string& url, engine::Shared<DGhost> ghost);

  static constexpr const char* imagesFolderName = "VersusImages";
  Row<DVersus> mode;
  std::map<std::string, RemoteImageDatabase::Item> leagueImages;
  int currentLeagueIndex = 0;
  Row<DVersusLeague> currentLeague, bestLeague, pendingPrizeLeague;
  std::string highestFlaggedLeague;
  int64_t scoreChange = 0;
  int rankChange = 0;
  std::vector<Opponent> opponents;
  std::vector<int> aiOpponentPoints;  // by slot; 0 for players
  bool hasOpponents = false, usingAIOpponents = false;
  int downloadingOpponents = 0;
  int searches = 0;  // so far: a recording that an earlier one asked for comes too late
  delegateLoaded onOpponentsLoadedCallback;
};
