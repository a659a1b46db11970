#pragma once
#include <vector>
#include "game/data/DCopy.h"
#include "game/data/events/DPrize.h"

// The prizes for one group of players in a daily challenge or leaderboard event.
class DPrizeTier : public DCopy {
 public:
  std::vector<Row<DPrize>> rewardLevels;  // each for a range of ranks, beginning with the best

  Row<DPrize> GetRewardsForRank(int rank) const;  // null if the rank wins nothing

  // ---- not called by the game yet
  bool IsRankValid(int rank) const { return GetRewardsForRank(rank); }
};
