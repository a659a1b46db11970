#pragma once
#include <string>
#include "game/race/modes/DChallenge.h"

// A challenge that runs as a limited-time event. Car selection, statistics and the server's check of wins work as in the base
// class.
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
