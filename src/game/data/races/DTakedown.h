#pragma once
#include <string>
#include "game/data/DCopy.h"

// A type of takedown, and its value.
class DTakedown : public DCopy {
 public:
  bool enabled = false;
  std::string image;
  float pointsMultiplier = 0;
  float cashMultiplier = 0;
  int priority = 0;  // unused
};
