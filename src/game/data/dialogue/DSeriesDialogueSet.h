#pragma once
#include "game/data/dialogue/DSeriesDialogue.h"

// The first lines around a race of a series.
class DSeriesDialogueSet : public DData {
 public:
  std::string startDialogue, winDialogue, loseDialogue;  // ids

  Row<DDialogue> GetStartDialogue() const { return DSeriesDialogue::Find(startDialogue); }
  Row<DDialogue> GetWinDialogue() const { return DSeriesDialogue::Find(winDialogue); }
  Row<DDialogue> GetLoseDialogue() const { return DSeriesDialogue::Find(loseDialogue); }
};
