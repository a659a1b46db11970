#pragma once
#include "game/data/DCopy.h"

// The bonus for several takedowns in a row. The sheet has no rows yet.
class DTakedownStreak : public DCopy {
 public:
  int count = 0;  // takedowns in a row
  int pointsBonus = 0;
  float pointsMultiplier = 0;
  int cash = 0;
};
