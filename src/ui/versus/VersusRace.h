#pragma once
#include "game/race/modes/DVersus.h"

// Chooses the next versus race and opens the choice of a car. Once the player has chosen a car, the race tab shows the search for
// opponents, which also starts the race. Needs the home screen.
void PrepareVersusRace(Row<DVersus> versus);
