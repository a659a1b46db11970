#pragma once
#include "game/data/DCopy.h"

// The bonus for several takedowns in a row. Neither a sheet nor the game uses it yet: see TakedownScores.
class DTakedownStreak : public DCopy {
 public:
  int count = 0;  // takedowns in a row
  int pointsBonus = 0;
  float pointsMultiplier = 0;  // factor for the points
  int cash = 0;
};
