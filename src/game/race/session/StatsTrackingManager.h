#pragma once
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "game/data/races/DStatsTracking.h"

// A statistic as the results show it.
struct RaceStat {
  float raw = 0, clamped = 0;  // as counted; at most what counts
  int cash = 0;                // that it earns
  std::string copy;            // "2.0s"
};

// What the player has done in this race, by the rows of the statistics.
class StatsTrackingManager {
 public:
  engine::Event<Row<DStatsTracking>, float> StatChangeNotified;  // the new total
  void AddToStat(Row<DStatsTracking> stat, float value, bool notifyPlayer);
  void SetStat(Row<DStatsTracking> stat, float value);
  float GetStat(Row<DStatsTracking> stat, float defaultValue) const;                // default: it was never counted
  engine::OrderedMap<Row<DStatsTracking>, RaceStat> GetFormattedRaceStats() const;  // those that results show

 private:
  engine::OrderedMap<Row<DStatsTracking>, float> statsDict;
};
