#pragma once
#include "game/race/takedowns/TakedownEvent.h"

// Functions that determine the styles of a takedown. They are called one after another, each with the styles found so far, and
// return a style or null. See TakedownEventManager::Evaluators.
using TakedownEvaluator = engine::Row<DTakedown> (*)(const TakedownEvent& event);

// Returns the most spectacular style that applies to the position of the cars: from above, in the air, at a right angle (T-bone) or
// from the side; null if none does.
engine::Row<DTakedown> PositionTakedown(const TakedownEvent& event);
engine::Row<DTakedown> RearTakedown(const TakedownEvent& event);  // if no other style applies: what remains is a hit from behind

// ---- not used by the game yet
engine::Row<DTakedown> StandardTakedown(const TakedownEvent& event);  // instead of RearTakedown, for races without styles
