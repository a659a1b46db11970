#pragma once
#include <string>
#include "game/data/DCopy.h"

// A style of takedown, such as a T-bone, and what it is worth. A takedown can have several styles.
class DTakedown : public DCopy {
 public:
  bool enabled = false;  // false: the game doesn't recognise this style
  std::string image;
  float pointsMultiplier = 0;  // points, as a multiple of the target's base value; 7.5 counts as 7
  float cashMultiplier = 0;    // the same for the cash
  int priority = 0;            // unused
};
