#pragma once
#include <string>
#include "game/race/modes/DChallenge.h"

// A challenge that runs as a limited-time event. It shares the leaderboard with DChallenge, but not the rules that only apply to
// the daily challenge: for these, it returns to the rules of all game modes.
class DLeaderboardEvent : public DChallenge {
 public:
  eGameMode GameMode() const override { return eGameMode::LeaderboardEvent; }

 protected:
  void ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace> race) const override {
    DGameMode::ApplyCarRestrictions(settings, race);
  }
  std::string StatisticsName(Row<DRace> race) const override { return DGameMode::StatisticsName(race); }
  bool CanServerRefuseWin() const override { return DGameMode::CanServerRefuseWin(); }
};
