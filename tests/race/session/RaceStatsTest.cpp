#include <gtest/gtest.h>
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"

TEST(RaceStats, StatisticsEarnCashUpToALimit) {
  const Row<DStatsTracking> flight = Data_Gameplay::StatsTracking().AirTime();
  const auto cash = [&](float seconds) {
    StatsTrackingManager stats;
    stats.AddToStat(flight, seconds / 2, false);
    stats.AddToStat(flight, seconds / 2, false);
    return stats.GetFormattedRaceStats()[flight].cash;
  };
  EXPECT_GT(cash(flight->maxValue / 2), 0);
  EXPECT_GT(cash(flight->maxValue), cash(flight->maxValue / 2));
  EXPECT_EQ(cash(flight->maxValue * 3), cash(flight->maxValue));
}
