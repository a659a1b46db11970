#pragma once
#include "engine/core/EnumNames.h"

class DVersus;
class VersusInfo;

ENUM(LeagueProgress, None, Up, Down)

// The player's league before and after the last race, as indices into the mode's leagues.
struct LeagueChange {
  LeagueChange(const DVersus& versus, const VersusInfo& info);
  LeagueProgress Progress() const;
  // Returns the league whose card animates the change: the neighbour of the current league in the direction of the previous league
  // or, without a change, the current league.
  int AnimatedLeague() const;

  int previous;
  int current;
};
