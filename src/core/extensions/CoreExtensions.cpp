/*
 * Compares dates by calendar day and converts them to and from time stamps in milliseconds. Both
 * go through the ticks since 1970, which are negative for earlier dates.
 */
#include "core/extensions/CoreExtensions.h"
#include <stdexcept>
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Text.h"

namespace CoreExtensions {

static int64_t TicksSince1970(DateTime date) { return date.time_since_epoch().count() - DateTimeHelpers::Epoch; }

// ---- days

static std::chrono::year_month_day DayOf(DateTime date) {
  const DateTime::duration since1970(TicksSince1970(date));
  // Rounds down, not towards zero: the last tick before 1970 belongs to 1969-12-31, and a plain
  // division would put it on 1970-01-01.
  return std::chrono::sys_days(std::chrono::floor<std::chrono::days>(since1970));
}
bool IsOnSameDayAs(DateTime dateTime, DateTime other) { return DayOf(dateTime) == DayOf(other); }
bool IsOnSameDayAs(DateTime dateTime, int day, int month, int year) {
  return DayOf(dateTime) == std::chrono::year(year) / month / day;
}

// ---- time stamps in ms since 1970

static constexpr int64_t ticksPerMillisecond = engine::Clock::TicksPerSecond / 1000;

int64_t ToUnixTime(DateTime date) { return TicksSince1970(date) / ticksPerMillisecond; }

static bool IsInCalendar(int64_t milliseconds) {
  constexpr int64_t first = -DateTimeHelpers::Epoch / ticksPerMillisecond;
  constexpr int64_t last = (DateTimeHelpers::EndOfCalendar - DateTimeHelpers::Epoch) / ticksPerMillisecond;
  return first <= milliseconds && milliseconds <= last;
}

DateTime ToHumanTime(int64_t milliseconds) {
  // Has to come before the multiplication below, which could overflow for a huge time stamp.
  if (!IsInCalendar(milliseconds)) throw std::out_of_range("no date has the time stamp " + std::to_string(milliseconds));
  return DateTime(DateTime::duration(DateTimeHelpers::Epoch + milliseconds * ticksPerMillisecond));
}

std::optional<DateTime> ToHumanTime(std::string_view text) {
  int64_t milliseconds = 0;
  // An empty text skips the parsing and leaves 0, which gives the start of 1970.
  const bool isValid = text.empty() || engine::ReadNumber(text, milliseconds);
  // With the range tested here, the overload called below doesn't throw.
  if (!isValid || !IsInCalendar(milliseconds)) return std::nullopt;
  return ToHumanTime(milliseconds);
}

}  // namespace CoreExtensions
