#pragma once
#include "game/data/races/DRace.h"

// A race of a chain event.
class DChainRace : public DRace {
 public:
  int raceNumber = 0;  // its place in the event, from 1
};
