#pragma once
#include "engine/core/EnumNames.h"

class DVersus;
class VersusInfo;

ENUM(LeagueProgress, None, Up, Down)

// The player's league before and after the last race, as indices into the mode's leagues.
struct LeagueChange {
  LeagueChange(const DVersus& versus, const VersusInfo& info);
  LeagueProgress Progress() const;
  // Returns the league whose card animates the change: the neighbour of the new league from which the player comes, or the league
  // itself if it hasn't changed.
  int AnimatedLeague() const;

  int previous;
  int current;
};
