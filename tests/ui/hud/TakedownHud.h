#pragma once
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/GameHud.h"

// The race screen at the beginning of a takedown race. The player's car stands on an empty plain.
struct TakedownHud : GameHud {
  RaceBench bench;

  TakedownHud() {
    bench.RaceForTakedowns(/*required=*/2);
    bench.AddPlayer("gtx");
    Begin(bench.rules);
  }
};
