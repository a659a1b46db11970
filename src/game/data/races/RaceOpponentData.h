#pragma once
#include <string>
#include "game/data/races/DOpponentCharacter.h"
#include "game/race/replays/DGhost.h"

// An opponent with the recording as text, to be passed on. Unused: races have RaceOpponents.
struct RaceOpponentData {
  Row<DOpponentCharacter> character;
  int relativePI = 0;
  std::string replayData;
  int takedownHits = 0;
  engine::Shared<DGhost> Ghost;
};
