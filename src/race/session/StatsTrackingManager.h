#pragma once
#include "data/races/DStatsTracking.h"
#include "engine/core/NotBuilt.h"

// What the player has done in this race, by the rows of the statistics.
class StatsTrackingManager {
 public:
  void AddToStat(Row<DStatsTracking>, float, bool) { engine::NotBuilt("StatsTrackingManager::AddToStat"); }
  float GetStat(Row<DStatsTracking>, float defaultValue) const { return engine::NotBuilt("StatsTrackingManager::GetStat"), defaultValue; }
};
