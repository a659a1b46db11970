#pragma once
#include "engine/core/EnumNames.h"

class DVersus;
class VersusInfo;

ENUM(LeagueProgress, None, Up, Down)

// The player's league before and after the last race, as indices into the mode's leagues.
struct LeagueChange {
  LeagueChange(const DVersus& versus, const VersusInfo& info);
  LeagueProgress Progress() const;
  // Returns the league whose card animates the change. That is the league beside the current one, on the side of the previous one;
  // without a change, the current one.
  int AnimatedLeague() const;

  int previous;
  int current;
};
