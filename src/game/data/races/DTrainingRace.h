#pragma once
#include <string>
#include "game/data/races/DRace.h"

// A race of the training.
class DTrainingRace : public DRace {
 public:
  std::string loseRaceConvo;  // unused
};
