#pragma once
#include "game/data/sheets/ui/Character.h"
#include "game/meta/store/StoreItems.h"
#include "game/profile/server/DServerCall.h"

class ChallengeInfo;

// What the server offers to whoever has reached a place on a challenge's leaderboard: upgrade cards for one car, for gold, until
// the round is nearly over.
class ChallengeOfferData {
 public:
  explicit ChallengeOfferData(const ChallengeInfo& challenge) : challenge(challenge) {}
  void Parse(const engine::Value& data);

  const std::string& Title() const { return title; }  // in the player's language; "": none
  const std::string& Description() const { return description; }
  const std::string& Additional() const { return additional; }
  int Cost() const { return cost; }                             // gold
  Row<DCar> Car() const { return car; }                         // none
  Row<DStoryCharacter> Character() const { return character; }  // none: nobody presents it
  const RewardsData& Rewards() const { return rewards; }
  int64_t StartTime() const { return startTime; }  // ticks
  int64_t SafeEndTime() const;                     // in time before the challenge itself ends
  bool IsExpired() const;

  // Its popup opens by itself once for each offer of a round.
  bool IsOfferPopupAknowledged() const;
  void AcknowledgeOfferPopup() const;
  void Claim(const delegateLoaded& claimed) const;

 private:
  std::string AcknowledgementKey() const;
  const ChallengeInfo& challenge;  // holds it
  std::string name, title, description, additional;
  int cost = 0, position = 0;
  int64_t startTime = 0, endTime = 0;
  Row<DCar> car;
  Row<DStoryCharacter> character;
  RewardsData rewards;
};
