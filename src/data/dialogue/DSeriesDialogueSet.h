#pragma once
#include "data/DData.h"

// The first lines around a race of a series.
class DSeriesDialogueSet : public DData {
 public:
  std::string startDialogue, winDialogue, loseDialogue;                // ids
};
