#include "core/extensions/DateTimeHelpers.h"
#include <algorithm>
#include <chrono>

// Larger numbers count as ticks. In seconds, this limit is in the year 318,857; in ticks, it is in the year 1.
static constexpr int64_t maxSeconds = 10'000'000'000'000;  // 10^13

int64_t DateTimeHelpers::UnixTimeToTicks(int64_t unixTimeStamp, Buffer addBuffer) {
  const bool isInTicks = unixTimeStamp > maxSeconds;
  if (isInTicks) return unixTimeStamp;

  constexpr int64_t firstSecond = -Epoch / engine::Clock::TicksPerSecond;  // of the calendar
  constexpr int64_t lastSecond = (EndOfCalendar - Epoch) / engine::Clock::TicksPerSecond;
  const int64_t seconds = std::clamp(unixTimeStamp, firstSecond, lastSecond);
  const int64_t buffer = addBuffer == Buffer::OneSecond ? 1 : 0;
  return Epoch + (seconds - buffer) * engine::Clock::TicksPerSecond;
}

int64_t DateTimeHelpers::TicksToUnixTime(int64_t ticks) {
  const bool isInSeconds = ticks < maxSeconds;
  return isInSeconds ? ticks : (ticks - Epoch) / engine::Clock::TicksPerSecond;
}

// ---- not called by the game yet

// The time at which the program started, not the current one.
static const auto startTime = std::chrono::system_clock::now();
int32_t DateTimeHelpers::EpochSeconds() {
  return int32_t(std::chrono::duration_cast<std::chrono::seconds>(startTime.time_since_epoch()).count());
}
