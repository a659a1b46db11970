#pragma once
#include "meta/events/EventInfo.h"
#include "meta/versus/DVersus.h"

// Where the player stands in the leagues of a versus mode.
class VersusInfo : public EventInfo {
 public:
  explicit VersusInfo(Row<DVersus> versus) : EventInfo(versus) {}
  int CurrentLeagueIndex() const { return engine::NotBuilt("VersusInfo::CurrentLeagueIndex"); }
  Row<DVersusLeague> CurrentLeague() const { return engine::NotBuilt("VersusInfo::CurrentLeague"); }
};
