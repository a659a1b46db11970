#pragma once
#include "data/DData.h"
#include "data/missions/DMissionDialogue.h"

// The lines from which a mission picks. Repeats make one more likely.
class DMissionDialogueSet : public DData {
 public:
  std::string storyCharacter;                          // id
  std::vector<Row<DMissionDialogue>> startDialogue, winDialogue, loseDialogue;
};
