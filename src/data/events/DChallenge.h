#pragma once
#include "data/events/DPrizeTier.h"
#include "data/races/DGameMode.h"

// The daily leaderboard: one endless run whose score decides a prize.
class DChallenge : public DGameMode {
 public:
  ENUM_IN_CLASS(eChallengeType, Distance, Takedown)

  int numOfPrizes = 0;
  std::vector<Row<DPrizeTier>> tiers;
  bool generateTracks = true, showGhosts = true;
  std::string metaDataKey;                             // under which the server gets the details of a run; "": it gets none
  int cashCap = 0;                                     // in all
  std::string iconName;
  bool hasSponsor = false;
  std::string sponsorURL, logoTextureName, socialCopy, characterId;
  eChallengeType challengeType = eChallengeType::Distance;
};
