#pragma once
#include "game/race/modes/DVersus.h"

// Starts a versus race: the player chooses a car, then the search for opponents opens on the race tab.
void ChooseCarForVersus(Row<DVersus> versus);
