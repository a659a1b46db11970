#include "profile/UnbiasedTime.h"
#include "engine/core/Frame.h"

using engine::Clock;

engine::Static<int64_t> UnbiasedTime::timezoneOffset;

int64_t UnbiasedTime::Now() { return Clock::LocalTicks() - timezoneOffset * Clock::TicksPerSecond; }

void UnbiasedTime::ApplyCustomTimeOffset(int64_t newTimeTicks) {
  timezoneOffset = (Clock::LocalTicks() - newTimeTicks) / Clock::TicksPerSecond;
}
