#pragma once
#include <string>
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "game/data/races/DStatsTracking.h"

// A statistic as the results screen shows it.
struct RaceStat {
  float raw = 0;      // the counted total
  float clamped = 0;  // part of the total that earns cash
  int cash = 0;       // cash earned by this part
  std::string copy;   // display text, like "2.0s"
};

// Counts the player's statistics during a race.
class StatsTrackingManager {
 public:
  engine::Event<Row<DStatsTracking>, float> StatChangeNotified;  // a statistic and its new total; sent if notifyPlayer is set
  void AddToStat(Row<DStatsTracking> stat, float value, bool notifyPlayer);
  void SetStat(Row<DStatsTracking> stat, float value);
  float GetStat(Row<DStatsTracking> stat, float defaultValue = 0) const;            // defaultValue if never counted
  engine::OrderedMap<Row<DStatsTracking>, RaceStat> GetFormattedRaceStats() const;  // only statistics that the results show

 private:
  engine::OrderedMap<Row<DStatsTracking>, float> statsDict;
};
