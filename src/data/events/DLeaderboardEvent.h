#pragma once
#include "data/events/DChallenge.h"

// A challenge that runs as an event.
class DLeaderboardEvent : public DChallenge {
 public:
  eGameMode GameMode() const override { return eGameMode::LeaderboardEvent; }
};
