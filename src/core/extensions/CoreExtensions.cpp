#include "core/extensions/CoreExtensions.h"
#include <stdexcept>
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Text.h"

namespace CoreExtensions {

static std::chrono::year_month_day DayOf(DateTime date) {
  const int64_t sinceEpoch = date.time_since_epoch().count() - DateTimeHelpers::Epoch;
  return std::chrono::sys_days(std::chrono::floor<std::chrono::days>(DateTime::duration(sinceEpoch)));
}
bool IsOnSameDayAs(DateTime dateTime, DateTime other) { return DayOf(dateTime) == DayOf(other); }
bool IsOnSameDayAs(DateTime dateTime, int day, int month, int year) {
  return DayOf(dateTime) == std::chrono::year(year) / month / day;
}

static constexpr int64_t ticksPerMillisecond = engine::Clock::TicksPerSecond / 1000;
static bool IsInCalendar(int64_t milliseconds) {
  return milliseconds >= -DateTimeHelpers::Epoch / ticksPerMillisecond &&
      milliseconds <= (DateTimeHelpers::EndOfCalendar - DateTimeHelpers::Epoch) / ticksPerMillisecond;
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
