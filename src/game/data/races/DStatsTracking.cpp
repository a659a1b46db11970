/*
 * Turns tracked values into text for the results, and tells which of them belongs to a race mode.
 */
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/widgets/StringHelpers.h"

bool DStatsTracking::CanShowInResults() const {
  // Taken from the player's current progress, so the answer for the same row can change with the
  // mode.
  const eGameMode mode = Storage::User().ProgressData().eGameMode;
  return showInResults || mode == eGameMode::Challenge || mode == eGameMode::LeaderboardEvent;
}

std::string DStatsTracking::GetStatCopy(float stat) const {
  // Recognised by its row, not its unit. Its prefix and unit are ignored, as FormatDistance makes
  // the whole text.
  const bool isDistance = this == Data_Gameplay::StatsTracking().DistanceDriven();
  if (isDistance) return StringHelpers::FormatDistance(stat);                         // in the player's unit
  if (unit == "s") return prefix + StringHelpers::FormatValueCommas(stat, 1) + unit;  // "2.0s", but "x5"
  return prefix + unit + StringHelpers::FormatValueCommas(stat);
}

// Modes without such a value give null, so callers have to check.
Row<DStatsTracking> DStatsTracking::GetStatFromRaceMode(DRace::eRaceMode raceMode) {
  auto& stats = Data_Gameplay::StatsTracking();
  switch (raceMode) {
    case DRace::eRaceMode::TimeTrial: return stats.DriveTime();
    case DRace::eRaceMode::Takedown: return stats.Takedowns();
    case DRace::eRaceMode::Airtime: return stats.AirTime();
    case DRace::eRaceMode::Destruction: return stats.Destruction();
    case DRace::eRaceMode::Distance: return stats.DistanceDriven();
    default: return nullptr;
  }
}

// ---- not called by the game yet

std::string DStatsTracking::GetStatCopy(int64_t score) const {
  const bool isTime = unit == "s";
  // 12500 ms becomes 12.5 s. The casts to float select the other overload; an int64_t would call
  // this one again.
  return GetStatCopy(isTime ? float(score) * .001f : float(score));  // ms to s
}
