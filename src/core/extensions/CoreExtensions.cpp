#include "core/extensions/CoreExtensions.h"
#include <stdexcept>
#include "engine/core/Text.h"

static constexpr int64_t ticksPerSecond = engine::Clock::TicksPerSecond;
static constexpr int64_t lastTick = 3'155'378'975'999'999'999;  // the end of year 9999

// Time stamps above this limit are taken for ticks, others for seconds. As seconds, the limit is in the year 318,857; as ticks, it
// is in the year 1.
static constexpr int64_t maxSeconds = 10'000'000'000'000;  // 10^13

int64_t DateTimeHelpers::UnixTimeToTicks(int64_t unixTimeStamp, bool addBuffer) {
  const bool isInTicks = unixTimeStamp > maxSeconds;
  if (isInTicks) return unixTimeStamp;
  constexpr int64_t firstSecond = -Epoch / ticksPerSecond, lastSecond = (lastTick - Epoch) / ticksPerSecond;  // of the calendar
  const int64_t seconds = std::clamp(unixTimeStamp, firstSecond, lastSecond);
  const int64_t buffer = addBuffer ? 1 : 0;  // s
  return Epoch + (seconds - buffer) * ticksPerSecond;
}

int64_t DateTimeHelpers::TicksToUnixTime(int64_t ticks) {
  const bool isInSeconds = ticks < maxSeconds;
  return isInSeconds ? ticks : (ticks - Epoch) / ticksPerSecond;
}

// ---- not called by the game yet

// The time at which the program started, not the current one.
static const auto startTime = std::chrono::system_clock::now();
int32_t DateTimeHelpers::EpochSeconds() {
  return int32_t(std::chrono::duration_cast<std::chrono::seconds>(startTime.time_since_epoch()).count());
}

namespace CoreExtensions {

static std::chrono::year_month_day DayOf(DateTime date) {
  const int64_t sinceEpoch = date.time_since_epoch().count() - DateTimeHelpers::Epoch;
  return std::chrono::sys_days(std::chrono::floor<std::chrono::days>(DateTime::duration(sinceEpoch)));
}
bool IsOnSameDayAs(DateTime dateTime, DateTime other) { return DayOf(dateTime) == DayOf(other); }
bool IsOnSameDayAs(DateTime dateTime, int day, int month, int year) {
  return DayOf(dateTime) == std::chrono::year(year) / month / day;
}

static constexpr int64_t ticksPerMillisecond = ticksPerSecond / 1000;
static bool IsInCalendar(int64_t milliseconds) {
  return milliseconds >= -DateTimeHelpers::Epoch / ticksPerMillisecond &&
      milliseconds <= (lastTick - DateTimeHelpers::Epoch) / ticksPerMillisecond;
}

DateTime ToHumanTime(int64_t milliseconds) {
  if (!IsInCalendar(milliseconds)) throw std::out_of_range("no date has the time stamp " + std::to_string(milliseconds));
  return DateTime(DateTime::duration(DateTimeHelpers::Epoch + milliseconds * ticksPerMillisecond));
}
std::optional<DateTime> ToHumanTime(std::string_view text) {
  int64_t milliseconds = 0;  // also the value of an empty text
  if (!text.empty() && !engine::ReadNumber(text, milliseconds)) return {};
  return IsInCalendar(milliseconds) ? std::optional(ToHumanTime(milliseconds)) : std::nullopt;
}
int64_t ToUnixTime(DateTime date) { return (date.time_since_epoch().count() - DateTimeHelpers::Epoch) / ticksPerMillisecond; }

}  // namespace CoreExtensions
