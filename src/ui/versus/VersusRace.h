#pragma once
#include "game/race/modes/DVersus.h"

// The way into a versus race: the player chooses a car, then the search for opponents opens on the race tab.
void ChooseCarForVersus(Row<DVersus> versus);
