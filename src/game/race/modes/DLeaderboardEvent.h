#pragma once
#include "game/race/modes/DChallenge.h"

// A challenge that runs as an event. Its choice of cars, its statistics and the server's word on a win are those of any mode.
class DLeaderboardEvent : public DChallenge {
 public:
  eGameMode GameMode() const override { return eGameMode::LeaderboardEvent; }

 protected:
  void LimitCars(GarageGridPopupSettings& settings, Row<DRace> race) const override { DGameMode::LimitCars(settings, race); }
  std::string StatisticsName(Row<DRace> race) const override { return DGameMode::StatisticsName(race); }
  bool CanServerRefuseWin() const override { return DGameMode::CanServerRefuseWin(); }
};
