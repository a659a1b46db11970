#pragma once
#include <string>
#include "game/race/modes/DChallenge.h"

// A challenge that runs as a limited-time event. DChallenge has its own rules for the car selection, the statistics and the
// server's check of wins; this class uses the rules of DGameMode instead.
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
