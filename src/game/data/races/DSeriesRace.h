#pragma once
#include <string>
#include "game/data/dialogue/DSeriesDialogueSet.h"
#include "game/data/races/DRace.h"

// A race of a series.
class DSeriesRace : public DRace {
 public:
  Row<DSeriesDialogueSet> dialogueSet;
  std::string ObjectiveSplit() const { return InGameDisplaySplit(); }
};
