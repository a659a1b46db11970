#pragma once
#include "race/modes/DChallenge.h"

// A challenge that runs as an event.
class DLeaderboardEvent : public DChallenge {
 public:
  eGameMode GameMode() const override { return eGameMode::LeaderboardEvent; }
};
