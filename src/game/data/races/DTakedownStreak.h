#pragma once
#include "game/data/DCopy.h"

// Several takedowns in a row, and what is added for so many. No sheet has any yet.
class DTakedownStreak : public DCopy {
 public:
  int count = 0, pointsBonus = 0;
  float pointsMultiplier = 0;
  int cash = 0;
};
