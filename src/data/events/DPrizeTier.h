#pragma once
#include "data/DCopy.h"
#include "data/events/DPrize.h"

// The prizes of one group of players.
class DPrizeTier : public DCopy {
 public:
  std::vector<Row<DPrize>> rewardLevels;               // by rank
};
