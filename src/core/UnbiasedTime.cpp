#include "core/UnbiasedTime.h"
#include "engine/core/Frame.h"

using engine::Clock;

engine::Static<std::optional<int64_t>> UnbiasedTime::aheadOfServer;
engine::Static<bool> UnbiasedTime::HasSyncedServerTime;

int64_t UnbiasedTime::Now() {
  return aheadOfServer ? Clock::UtcTicks() - *aheadOfServer * Clock::TicksPerSecond : Clock::LocalTicks();
}

void UnbiasedTime::ApplyCustomTimeOffset(int64_t newTimeTicks) {
  aheadOfServer = (Clock::UtcTicks() - newTimeTicks) / Clock::TicksPerSecond;
}
