#include "game/race/session/StatsTrackingManager.h"

static void Require(Row<DStatsTracking> stat) {
  if (!stat) throw std::invalid_argument("stat");
}

void StatsTrackingManager::AddToStat(Row<DStatsTracking> stat, float value, bool notifyPlayer) {
  Require(stat);
  const float total = statsDict[stat] += value;
  if (notifyPlayer) StatChangeNotified(stat, total);
}
void StatsTrackingManager::SetStat(Row<DStatsTracking> stat, float value) {
  Require(stat);
  statsDict[stat] = value;
}
float StatsTrackingManager::GetStat(Row<DStatsTracking> stat, float defaultValue) const {
  const auto total = statsDict.find(stat);
  return total == statsDict.end() ? defaultValue : total->second;
}

engine::OrderedMap<Row<DStatsTracking>, RaceStat> StatsTrackingManager::GetFormattedRaceStats() const {
  engine::OrderedMap<Row<DStatsTracking>, RaceStat> shown;
  for (const auto& [stat, total] : statsDict) {
    if (!stat->CanShowInResults()) continue;
    const float counted = stat->ClampValue(total);
    shown[stat] = {total, counted, int(std::floor(counted * stat->GetCashConversion())), stat->GetStatCopy(total)};
  }
  return shown;
}
