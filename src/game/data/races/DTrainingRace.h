#pragma once
#include <string>
#include "game/data/races/DRace.h"

// One of the first races, which new players drive before they see the home screen.
class DTrainingRace : public DRace {
 public:
  std::string loseRaceConvo;  // unused: id of the conversation after a defeat
};
