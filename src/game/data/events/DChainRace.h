#pragma once
#include "game/data/races/DRace.h"

// A race of a chain event.
class DChainRace : public DRace {
 public:
  int raceNumber = 0;  // number of the race in its event
};
