#pragma once
#include "data/DCopy.h"

// A kind of takedown and what it is worth.
class DTakedown : public DCopy {
 public:
  bool enabled = false;
  std::string image;
  float pointsMultiplier = 0, cashMultiplier = 0;
  int priority = 0;
};

// Several takedowns in a row, and what is added for so many. No sheet has any yet.
class DTakedownStreak : public DCopy {
 public:
  int count = 0, pointsBonus = 0;
  float pointsMultiplier = 0;
  int cash = 0;
};
