#pragma once
#include "data/events/DChallenge.h"
#include "data/store/DCase.h"
#include "meta/events/LiveEventInfo.h"

// The kinds of events.

class ChallengeInfo : public LiveEventInfo {
 public:
  explicit ChallengeInfo(Row<DChallenge> challenge) : LiveEventInfo(challenge) {}
  int PrizeId() const { return engine::NotBuilt("ChallengeInfo::PrizeId"); }           // above 0: it waits to be claimed
};

class SpecialEventInfo : public LiveEventInfo {
 public:
  using LiveEventInfo::LiveEventInfo;
  Row<DCase> ClaimedCase() const { return engine::NotBuilt("SpecialEventInfo::ClaimedCase"); }
  void CheckEndEventConditions() { engine::NotBuilt("SpecialEventInfo::CheckEndEventConditions"); }
};

class ChainEventInfo : public LiveEventInfo { using LiveEventInfo::LiveEventInfo; };

class CommunityEventInfo : public LiveEventInfo {
 public:
  using LiveEventInfo::LiveEventInfo;
  bool IsValid = true;                                 // the last answer named it
};

class LeaderboardEventInfo : public LiveEventInfo { using LiveEventInfo::LiveEventInfo; };
