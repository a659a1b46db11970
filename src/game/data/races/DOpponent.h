#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"
#include "game/data/DData.h"
#include "game/data/races/DOpponentSet.h"

class DGhost;

// An opponent in a race: a specific character, or one chosen from a set.
class DOpponent : public DData {
 public:
  Row<DOpponentCharacter> character;  // used if there is no opponentSet
  Row<DOpponentSet> opponentSet;      // a character and a car are drawn from it
  bool validRandomOpponent = false;   // true if GetRandomOpponents, which isn't called yet, may choose it
  int relativePI = 0;                 // the car's performance index, relative to that of the race
  int takedownHits = 1;               // number of hits until it is taken down
  engine::Shared<DGhost> Ghost;       // unused: races have the recording in RaceOpponent::ghost

  void Init() override { Ghost = nullptr; }

  // ---- not called by the game yet
  static std::vector<std::string> GetRandomOpponents(int opponentCount);  // ids of different opponents
};
