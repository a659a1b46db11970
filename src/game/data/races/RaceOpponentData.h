#pragma once
#include "game/data/races/DOpponentCharacter.h"
#include "game/race/replays/DGhost.h"

// A rival as it could be handed on, with its drive as text. RaceOpponent is the one that drives.
struct RaceOpponentData {
  Row<DOpponentCharacter> character;
  int relativePI = 0;
  std::string replayData;
  int takedownHits = 0;
  engine::Shared<DGhost> Ghost;
};
