#include "core/extensions/CoreExtensions.h"
#include <charconv>
#include <stdexcept>

static constexpr int64_t ticksPerSecond = 10'000'000, ticksPerMillisecond = 10'000;
static constexpr int64_t minTickValue = 10'000'000'000'000;  // smaller numbers are seconds since 1970
static constexpr int64_t lastTick = 3155378975999999999;     // the end of year 9999

int32_t DateTimeHelpers::EpochSeconds() {
  using namespace std::chrono;
  static const auto startTime = duration_cast<seconds>(system_clock::now().time_since_epoch());
  return int32_t(startTime.count());
}

int64_t DateTimeHelpers::UnixTimeToTicks(int64_t unixTimeStamp, bool addBuffer) {
  if (unixTimeStamp > minTickValue) return unixTimeStamp;
  const int64_t seconds = std::clamp(unixTimeStamp, -Epoch / ticksPerSecond, (lastTick - Epoch) / ticksPerSecond);
  return Epoch + (seconds - addBuffer) * ticksPerSecond;
}
int64_t DateTimeHelpers::TicksToUnixTime(int64_t ticks) { return ticks < minTickValue ? ticks : (ticks - Epoch) / ticksPerSecond; }

namespace CoreExtensions {

static std::chrono::year_month_day Day(DateTime date) {
  const int64_t sinceEpoch = date.time_since_epoch().count() - DateTimeHelpers::Epoch;
  return std::chrono::sys_days(std::chrono::floor<std::chrono::days>(DateTime::duration(sinceEpoch)));
}
bool IsOnSameDayAs(DateTime dateTime, DateTime other) { return Day(dateTime) == Day(other); }
bool IsOnSameDayAs(DateTime dateTime, int day, int month, int year) {
  return Day(dateTime) ==
      std::chrono::year_month_day(std::chrono::year(year), std::chrono::month(unsigned(month)), std::chrono::day(unsigned(day)));
}

DateTime ToHumanTime(int64_t unixTimeStamp) {
  if (unixTimeStamp < -DateTimeHelpers::Epoch / ticksPerMillisecond ||
      unixTimeStamp > (lastTick - DateTimeHelpers::Epoch) / ticksPerMillisecond)
    throw std::out_of_range("no date has the time stamp " + std::to_string(unixTimeStamp));
  return DateTime(DateTime::duration(DateTimeHelpers::Epoch + unixTimeStamp * ticksPerMillisecond));
}
std::optional<DateTime> ToHumanTime(std::string_view text) {
  int64_t stamp = 0;
  if (!text.empty()) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), stamp);
    if (error != std::errc() || end != text.data() + text.size()) return {};
  }
  try {
    return ToHumanTime(stamp);
  } catch (const std::out_of_range&) {
    return {};
  }
}
int64_t ToUnixTime(DateTime date) { return (date.time_since_epoch().count() - DateTimeHelpers::Epoch) / ticksPerMillisecond; }

}  // namespace CoreExtensions
