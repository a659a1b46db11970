#pragma once
#include "game/data/DCopy.h"

// The bonus for several takedowns in a row. No sheet has such rows yet: the game takes the bonus from DEndlessTakedown.
class DTakedownStreak : public DCopy {
 public:
  int count = 0;  // takedowns in a row
  int pointsBonus = 0;
  float pointsMultiplier = 0;  // factor for the points
  int cash = 0;
};
