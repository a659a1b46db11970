#pragma once
#include "data/versus/DVersusLeague.h"
#include "engine/core/NotBuilt.h"

// Where the player stands in the leagues of a versus mode.
class VersusInfo {
 public:
  int CurrentLeagueIndex() const { return engine::NotBuilt("VersusInfo::CurrentLeagueIndex"); }
  Row<DVersusLeague> CurrentLeague() const { return engine::NotBuilt("VersusInfo::CurrentLeague"); }
};
