#pragma once
#include <string>
#include "game/data/DCopy.h"

// A style of takedown, such as a T-bone, and what it is worth. A takedown can have several styles.
class DTakedown : public DCopy {
 public:
  bool enabled = false;  // false: the game doesn't recognise this style

  // Factors for the value of the target. Their fractions don't count: 7.5 is worth as much as 7.
  float pointsMultiplier = 0;
  float cashMultiplier = 0;

  // Unused columns of the sheet
  std::string image;  // the results show the icon that has the row's id as its name
  int priority = 0;
};
