#pragma once
#include <cstdint>
#include <string>
#include "game/data/sheets/ui/Character.h"
#include "game/meta/store/StoreItems.h"
#include "game/profile/server/DServerCall.h"

class ChallengeInfo;

// The server's offer to a player who has reached a certain rank on a challenge's leaderboard: upgrade cards for one car, for gold,
// until shortly before the end of the round.
class ChallengeOfferData {
 public:
  explicit ChallengeOfferData(const ChallengeInfo& challenge) : challenge(challenge) {}
  void Parse(const engine::Value& data);

  const std::string& Title() const { return title; }  // in the player's language; may be ""
  const std::string& Description() const { return description; }
  const std::string& Additional() const { return additional; }  // text below the upgrade cards
  int Cost() const { return cost; }                             // gold
  Row<DCar> Car() const { return car; }                         // may be null
  Row<DStoryCharacter> Character() const { return character; }  // presents the offer; may be null
  const RewardsData& Rewards() const { return rewards; }
  int64_t StartTime() const { return startTime; }  // ticks
  // Returns the end in ticks: five minutes before the end of the round if the offer would outlast it.
  int64_t SafeEndTime() const;
  bool IsExpired() const;

  // The offer's popup opens automatically, once per title and round.
  bool IsOfferPopupAknowledged() const;
  void AcknowledgeOfferPopup() const;
  void Claim(const delegateLoaded& claimed) const;  // buys the offer for `cost` gold

 private:
  std::string AcknowledgementKey() const;
  const ChallengeInfo& challenge;  // owns this offer
  std::string name;                // the server's id
  std::string title;
  std::string description;
  std::string additional;
  int cost = 0;
  int position = 0;  // rank that the player needed
  int64_t startTime = 0;
  int64_t endTime = 0;
  Row<DCar> car;
  Row<DStoryCharacter> character;
  RewardsData rewards;
};
