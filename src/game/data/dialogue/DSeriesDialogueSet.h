#pragma once
#include <string>
#include "game/data/dialogue/DSeriesDialogue.h"

// The dialogues before and after a race of a series, given by their first lines.
class DSeriesDialogueSet : public DData {
 public:
  std::string startDialogue;  // id
  std::string winDialogue;    // id
  std::string loseDialogue;   // id

  // Null if there is no dialogue.
  Row<DDialogue> GetStartDialogue() const { return DSeriesDialogue::Find(startDialogue); }
  Row<DDialogue> GetWinDialogue() const { return DSeriesDialogue::Find(winDialogue); }
  Row<DDialogue> GetLoseDialogue() const { return DSeriesDialogue::Find(loseDialogue); }
};
