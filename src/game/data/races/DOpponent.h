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
  int relativePI = 0;                 // the car's performance index, relative to that of the race
  int takedownHits = 1;               // number of hits until it is taken down

  // ---- not used by the game yet
  bool validRandomOpponent = false;                                       // true if GetRandomOpponents may choose the opponent
  static std::vector<std::string> GetRandomOpponents(int opponentCount);  // ids of different opponents
  engine::Shared<DGhost> Ghost;                                           // races have the recording in RaceOpponent::ghost
  void Init() override { Ghost = nullptr; }
};
