/*
 * Keeps one running total per statistic and turns the totals into rows for the results. Stored
 * totals stay raw: limits and cash are worked out only when the results are requested.
 */
#include "game/race/session/StatsTrackingManager.h"
#include <cmath>
#include <stdexcept>

// Keeps null keys out of statsDict, since GetFormattedRaceStats dereferences each key.
static void RequireStat(Row<DStatsTracking> stat) {
  if (!stat) throw std::invalid_argument("stat is null");
}

void StatsTrackingManager::AddToStat(Row<DStatsTracking> stat, float value, bool notifyPlayer) {
  RequireStat(stat);
  const float total = statsDict[stat] + value;
  statsDict[stat] = total;
  // Sent after storing, so a listener that calls GetStat already gets the new total.
  if (notifyPlayer) StatChangeNotified(stat, total);
}
void StatsTrackingManager::SetStat(Row<DStatsTracking> stat, float value) {
  RequireStat(stat);
  statsDict[stat] = value;
}
float StatsTrackingManager::GetStat(Row<DStatsTracking> stat, float defaultValue) const {
  const auto total = statsDict.find(stat);
  return total == statsDict.end() ? defaultValue : total->second;
}

engine::OrderedMap<Row<DStatsTracking>, RaceStat> StatsTrackingManager::GetFormattedRaceStats() const {
  engine::OrderedMap<Row<DStatsTracking>, RaceStat> raceStats;
  for (const auto& [stat, total] : statsDict) {
    if (!stat->CanShowInResults()) continue;
    const float clamped = stat->ClampValue(total);
    // Rounds down: 7.5 at a rate of 0.5 gives 3.75, hence 3.
    const int cash = int(std::floor(clamped * stat->GetCashConversion()));
    raceStats[stat] = {.raw = total, .clamped = clamped, .cash = cash, .copy = stat->GetStatCopy(total)};
  }
  return raceStats;
}
