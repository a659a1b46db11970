#pragma once
#include <cstdint>
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/events/DPrizeTier.h"

// The kind of event in which a prize was won. The numbers are those of the server.
ENUM(PrizeSource, None, Challenge = 2, LeaderboardEvent = 4);

// A prize that the player won in a challenge or an event and can claim.
class PrizeData {
 public:
  int PrizeID = 0;  // the server's id, for claiming the prize

  // ---- the event
  PrizeSource Source = PrizeSource::None;
  std::string EventID;
  std::string EventTier;  // id of the list of prizes for this player: see GetTier
  int EventRound = 0;
  int64_t RoundEndTime = 0;  // ticks

  // ---- the player's result
  int Rank = 0;  // from 1
  int Score = 0;
  int PI = 0;  // performance index of the car

  Row<DPrizeTier> GetTier() const;  // null if there is no such event or tier
  Row<DPrize> GetPrize() const;     // for the rank; null if it wins nothing
};
