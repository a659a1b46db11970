#pragma once
#include "engine/core/Pointers.h"
#include "game/data/DData.h"
#include "game/data/races/DOpponentSet.h"

class DGhost;

// A rival of a race: one character, or one drawn from a set.
class DOpponent : public DData {
 public:
  Row<DOpponentCharacter> character;
  Row<DOpponentSet> opponentSet;  // none: always the character
  bool validRandomOpponent = false;
  int relativePI = 0;  // to that of the race
  int takedownHits = 1;
  engine::Shared<DGhost> Ghost;  // a drive that it could follow

  void Init() override { Ghost = nullptr; }

  static std::vector<std::string> GetRandomOpponents(int opponentCount);  // ids of different ones
};
