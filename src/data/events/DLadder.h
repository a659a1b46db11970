#pragma once
#include "data/events/DLadderRound.h"
#include "data/races/DGameMode.h"

// Races that unlock one after another, in rounds if it has any.
class DLadder : public DGameMode {
 public:
  std::vector<Row<DLadderRound>> rounds;
  std::vector<std::string> unlockCriteria, unlockValue1, unlockValue2; // side by side

  int GetRaceCount() const { return engine::NotBuilt("DLadder::GetRaceCount"); }
  static Row<DLadder> FindLadderFromID(const std::string&) { return engine::NotBuilt("DLadder::FindLadderFromID"); }
};
