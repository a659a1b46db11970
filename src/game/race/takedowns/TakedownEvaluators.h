#pragma once
#include "game/race/takedowns/TakedownEvent.h"

// Functions that determine the styles of a takedown. They are called one after another; event.TakedownStyles contains the styles
// found so far. Each returns another style, or null. See TakedownEventManager::Evaluators.
using TakedownEvaluator = engine::Row<DTakedown> (*)(const TakedownEvent& event);

// Returns the most spectacular style that applies to the position of the cars: from above, in the air, at a right angle (T-bone) or
// from the side; null if none does, or if the player's last hit was more than .25 s ago.
engine::Row<DTakedown> PositionTakedown(const TakedownEvent& event);
engine::Row<DTakedown> RearTakedown(const TakedownEvent& event);  // the style for a hit from behind, if there is no other one

// ---- not used by the game yet
engine::Row<DTakedown> StandardTakedown(const TakedownEvent& event);  // instead of RearTakedown, for races without styles
