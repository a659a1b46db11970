#pragma once
#include <cstdint>
#include <string>
#include "game/data/sheets/ui/Character.h"
#include "game/meta/store/StoreItems.h"
#include "game/profile/server/DServerCall.h"

class ChallengeInfo;

// An offer to buy upgrade cards for one car with gold. The server makes this offer to players with a certain rank on a challenge's
// leaderboard. The offer ends shortly before the end of the round.
class ChallengeOfferData {
 public:
  explicit ChallengeOfferData(const ChallengeInfo& challenge) : challenge(challenge) {}  // challenge: owns the offer
  void Parse(const engine::Value& data);                                                 // data: from the server

  const std::string& Title() const { return title; }  // in the player's language; may be ""
  const std::string& Description() const { return description; }
  const std::string& Additional() const { return additional; }  // text below the upgrade cards
  int Cost() const { return cost; }                             // gold
  Row<DCar> Car() const { return car; }                         // may be null
  Row<DStoryCharacter> Character() const { return character; }  // presents the offer; may be null
  const RewardsData& Rewards() const { return rewards; }
  void Claim(const delegateLoaded& claimed) const;  // buys the offer

  int64_t SafeEndTime() const;  // in ticks; before the end of the round, even if the server's end is later
  bool IsExpired() const;

  // ---- the offer's popup, which opens automatically once per title and round
  bool IsOfferPopupAknowledged() const;  // true if it has opened already
  void AcknowledgeOfferPopup() const;

  // ---- not called by the game yet
  int64_t StartTime() const { return startTime; }  // ticks

 private:
  std::string AcknowledgementKey() const;

  const ChallengeInfo& challenge;
  std::string name;  // the server's id
  std::string title;
  std::string description;
  std::string additional;
  int cost = 0;
  int64_t startTime = 0;
  int64_t endTime = 0;  // as sent by the server: see SafeEndTime
  Row<DCar> car;
  Row<DStoryCharacter> character;
  RewardsData rewards;
};
