#pragma once
#include "game/race/takedowns/TakedownEvent.h"

// What tells which kind of takedown one was, asked one after the other: a kind, or none. TakedownEventManager::Evaluators says
// who is asked.
using TakedownEvaluator = engine::Row<DTakedown> (*)(const TakedownEvent& soFar);

engine::Row<DTakedown> SelectorTakedown(const TakedownEvent& soFar);  // by how the cars met: the most spectacular that fits
engine::Row<DTakedown> RearTakedown(const TakedownEvent& soFar);      // whatever was of no kind yet
engine::Row<DTakedown> StandardTakedown(const TakedownEvent& soFar);  // the same, for races that tell none apart
