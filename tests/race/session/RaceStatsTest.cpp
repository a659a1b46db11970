// Statistics of a race, such as the time in the air, earn cash.
#include <gtest/gtest.h>
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"

TEST(RaceStats, StatisticsEarnCashUpToALimit) {
  const Row<DStatsTracking> flight = Data_Gameplay::StatsTracking().AirTime();
  const auto cashForFlights = [&](float totalSeconds) {
    StatsTrackingManager stats;
    // Divides the time between two flights, since the limit applies to their sum.
    for (int flights = 0; flights < 2; ++flights) stats.AddToStat(flight, totalSeconds / 2, /*notifyPlayer=*/false);
    return stats.GetFormattedRaceStats()[flight].cash;
  };
  const float limit = flight->maxValue;
  EXPECT_GT(cashForFlights(limit / 2), 0);
  EXPECT_GT(cashForFlights(limit), cashForFlights(limit / 2));
  EXPECT_EQ(cashForFlights(limit * 3), cashForFlights(limit));
}
