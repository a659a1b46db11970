#pragma once
#include <string>
#include "game/data/dialogue/DSeriesDialogue.h"

// The dialogues before and after a race of a series.
class DSeriesDialogueSet : public DData {
 public:
  // Ids of the first line of each dialogue
  std::string startDialogue;
  std::string winDialogue;
  std::string loseDialogue;

  // These functions return the first line; null if there is no dialogue.
  Row<DDialogue> GetStartDialogue() const { return DSeriesDialogue::Find(startDialogue); }
  Row<DDialogue> GetWinDialogue() const { return DSeriesDialogue::Find(winDialogue); }
  Row<DDialogue> GetLoseDialogue() const { return DSeriesDialogue::Find(loseDialogue); }
};
