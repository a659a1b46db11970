/*
 * Derives the time from the device's UTC clock and a stored offset, or from its local time while
 * there is none.
 */
#include "core/UnbiasedTime.h"
#include "engine/core/Frame.h"

using engine::Clock;

engine::Static<std::optional<int64_t>> UnbiasedTime::secondsAheadOfServer;
engine::Static<bool> UnbiasedTime::HasSyncedServerTime;

int64_t UnbiasedTime::Now() {
  if (!secondsAheadOfServer) return Clock::LocalTicks();
  return Clock::UtcTicks() - *secondsAheadOfServer * Clock::TicksPerSecond;
}

void UnbiasedTime::ApplyCustomTimeOffset(int64_t newTimeTicks) {
  // Whole seconds only: 2.7 s ahead is stored as 2.
  secondsAheadOfServer = (Clock::UtcTicks() - newTimeTicks) / Clock::TicksPerSecond;
}
