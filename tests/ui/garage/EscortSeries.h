#pragma once
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"
#include "engine/core/Value.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"

// Starts a series that lends the car "escort" to the player. It ends in two days.
inline void StartEscortSeries() {
  using namespace engine;
  constexpr int64_t hour = 3600;                                            // s
  const int64_t now = DateTimeHelpers::TicksToUnixTime(Clock::UtcTicks());  // s since 1970
  const auto series = MakeShared<SpecialEventInfo>(Row<DGameMode>(Data_Series::Series().HeroEscort()));
  Storage::User().ProgressData().AddEventInfo(series);
  series->ParseServerData(Value::Map{{"startDate", now - hour}, {"endDate", now + 48 * hour}});
}
