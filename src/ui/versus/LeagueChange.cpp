/*
 * Works out the player's league before and after the last race; the earlier score is the present
 * one minus its change.
 */
#include "ui/versus/LeagueChange.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/race/modes/DVersus.h"

LeagueChange::LeagueChange(const DVersus& versus, const VersusInfo& info)
    : previous(versus.ReturnLeagueNumber(int(info.Score() - info.ScoreChange()))),
      current(versus.ReturnLeagueNumber(int(info.Score()))) {}

LeagueProgress LeagueChange::Progress() const {
  if (previous == current) return LeagueProgress::None;
  return previous < current ? LeagueProgress::Up : LeagueProgress::Down;
}

int LeagueChange::AnimatedLeague() const {
  switch (Progress()) {
    // For a rise from league 1 to 3 this is 2, not the previous league 1.
    case LeagueProgress::Up: return current - 1;
    case LeagueProgress::Down: return current + 1;
    default: return current;
  }
}
