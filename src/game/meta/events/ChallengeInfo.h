#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/modes/DChallenge.h"

class ChallengeOfferData;

// The player's state in a daily challenge: rank, the leaderboard's top four, and the cash that the round can still pay. Each server
// response creates a new object.
class ChallengeInfo : public LiveEventInfo, public std::enable_shared_from_this<ChallengeInfo> {
 public:
  using Player = engine::Shared<OpponentLeaderboardData>;

  explicit ChallengeInfo(Row<DGameMode> gameMode) : LiveEventInfo(gameMode, "ChallengeImages") {}
  Row<::DChallenge> DChallenge() const { return dynamic_cast<::DChallenge*>(GameMode().Get()); }
  void ParseServerData(const engine::Value& eventData) override;
  void CopyLocalState(const EventInfo& previous) override;
  bool IsInProgress() const override { return true; }  // a new round begins as soon as the last one ends
  bool HasEnteredEvent() const override { return Rank() > 0; }
  bool IsRestrictedByGaragePower() const override { return IsBelowRequiredLevel(); }
  bool IsLockedForNewPlayer() const override;
  std::string BackupImageIdentifier() const override { return ID(); }

  // ---- the leaderboard
  const std::array<Player, 4>& TopPlayers() const { return topPlayers; }  // best first; may contain null
  Player GetTopPlayerLeaderboardData(int64_t userId) const;               // null if the user isn't among the top players
  void ParseLeaders(const engine::Value& leaders);
  Player YourLeaderboardData() const { return yourLeaderboard; }  // null if the player isn't on the leaderboard
  void UpdateYourPlayerLeaderboardData(const engine::Value& data);
  // Reads any entry of a leaderboard of challenges. Returns null without data.
  static Player ParsePlayerLeaderboardData(const engine::Value& data, Row<::DChallenge> dChallenge);

  // ---- the prize of the last round, and an offer
  bool HasPrize() const override { return prizeId > 0; }
  int PrizeId() const { return prizeId; }  // above 0: a prize can be claimed
  Row<DPrize> GetPrize() const;            // for the current rank; may be null
  bool HasOffer() const { return bool(offer); }
  engine::Shared<ChallengeOfferData> Offer() const { return offer; }  // null if there is none; only valid as long as this object

  // ---- cash that races pay, up to the round's cap. "Awarded" cash is what races have paid so far.
  int CashCap() const { return cashCap; }
  int TotalCashCapAwarded() const { return totalCashCapAwarded; }  // paid in this round, as reported by the server
  bool CanEarnCash() const { return totalCashCapAwarded < cashCap; }
  void ParseCashCap(const engine::Value& data);
  bool CashCapLimitMessageSeen = false;  // the player has seen in this round that the cap is reached
  // When a race starts, call RegisterRaceForCashCap. It decides whether the race pays: a race still pays in full if the cap is
  // reached while it runs.
  void RegisterRaceForCashCap() {
    cashCapAwardedThisRace = 0;
    canEarnCashCurrentRace = CanEarnCash();
  }
  bool CanEarnCashCurrentRace() const { return canEarnCashCurrentRace; }
  bool TryAddToCashCapAwarded(int cash);  // counts cash that the race has earned; false if the race doesn't pay
  int CashCapAwardedThisRace() const { return cashCapAwardedThisRace; }

  // ---- ghosts to race against (ChallengeGhosts.cpp)
  bool ShowGhosts() const { return DChallenge()->showGhosts; }
  void GetTopPlayersGhosts();  // requests the recordings of the top players
  static bool GetTopPlayersGhostsServerCallInProgress();
  std::string LocalGhostID() const { return ID() + std::to_string(RoundNumber()); }  // id of the player's best run of the round
  engine::Shared<DGhost> YourLocalGhost;  // the player's best run of the round; loaded before each race, null until then

  // ---- not called by the game yet
  void UpdateLeaders(const std::vector<Player>& leaders);
  void UpdateYourRank(int newRank);

 private:
  static constexpr int noRank = -1;
  void SetScoreAndUnlockAchievement(int64_t newScore, int newRank);
  void ParseTopPlayersGhosts(Row<DServerCall> item, int error);

  std::array<Player, 4> topPlayers;
  Player yourLeaderboard;
  int prizeId = 0;
  engine::Shared<ChallengeOfferData> offer;
  int cashCap = 0;
  int totalCashCapAwarded = 0;
  int cashCapAwardedThisRace = 0;
  bool canEarnCashCurrentRace = false;
};

// The player's state in a leaderboard event, which works like a daily challenge. The game doesn't have such events yet.
class LeaderboardEventInfo : public ChallengeInfo {
 public:
  using ChallengeInfo::ChallengeInfo;
};
