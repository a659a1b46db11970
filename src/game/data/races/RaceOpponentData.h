#pragma once
#include "game/data/races/DOpponentCharacter.h"
#include "game/race/replays/DGhost.h"

// An opponent in a form that can be passed on, with the recording as text. RaceOpponent is the one in a race.
struct RaceOpponentData {
  Row<DOpponentCharacter> character;
  int relativePI = 0;
  std::string replayData;
  int takedownHits = 0;
  engine::Shared<DGhost> Ghost;
};
