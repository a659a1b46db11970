#pragma once
#include <string>
#include "game/data/races/DRace.h"
#include "game/data/sheets/ui/Copy/Setup.h"

// Returns the translated name of a race mode, such as "Time Trial".
inline std::string RaceModeName(DRace::eRaceMode mode) {
  using enum DRace::eRaceMode;
  // The text lists the names in the order of eRaceMode, but "Distance" stands at the place of Endless.
  return UICopy::Setup_Ladder_RaceModes()->Item(int(mode == Distance ? Endless : mode));
}
