#include "game/data/events/DPrizeTier.h"

Row<DPrize> DPrizeTier::GetRewardsForRank(int rank) const {
  for (Row<DPrize> prize : rewardLevels)
    if (prize->IsFor(rank)) return prize;
  return nullptr;
}
