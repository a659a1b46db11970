#pragma once
#include "data/races/DGameMode.h"

class DLadder;

// A round of a ladder.
class DLadderRound : public DGameMode {
 public:
  float unlocksAfter = 0;
  Row<DLadder> ladder;                                 // the one that owns it
};
