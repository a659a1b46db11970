#pragma once
#include "game/race/takedowns/TakedownEvent.h"

// Functions that determine the styles of a takedown. They are called one after another, and return a style or null. See
// TakedownEventManager::Evaluators.
using TakedownEvaluator = engine::Row<DTakedown> (*)(const TakedownEvent& soFar);

// Returns the most spectacular style that applies to the position of the cars.
engine::Row<DTakedown> SelectorTakedown(const TakedownEvent& soFar);
engine::Row<DTakedown> RearTakedown(const TakedownEvent& soFar);      // if no other style applies
engine::Row<DTakedown> StandardTakedown(const TakedownEvent& soFar);  // the same, for races that don't distinguish styles
