#pragma once
#include <string>
#include "game/data/dialogue/DSeriesDialogueSet.h"
#include "game/data/races/DRace.h"

// A race of a series (see DSpecialEvent), with dialogues of its own.
class DSeriesRace : public DRace {
 public:
  Row<DSeriesDialogueSet> dialogueSet;  // what characters say before and after the race; may be null

  // Returns the goal as the story describes it. "": the usual text for the race mode applies.
  std::string ObjectiveSplit() const { return InGameDisplaySplit(); }
};
