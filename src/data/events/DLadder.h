#pragma once
#include "data/events/DLadderRound.h"
#include "data/races/DGameMode.h"

// Races that unlock one after another, in rounds if it has any.
class DLadder : public DGameMode {
 public:
  std::vector<Row<DLadderRound>> rounds;
  std::vector<std::string> unlockCriteria, unlockValue1, unlockValue2; // side by side
};
