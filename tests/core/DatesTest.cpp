/*
 * Checks conversions between Unix time and ticks, then between millisecond time stamps and dates.
 * The tick helpers tell the unit of a number by its size, so values on both sides of the limit are
 * tried.
 */
#include <gtest/gtest.h>
#include "core/extensions/CoreExtensions.h"
#include "core/extensions/DateTimeHelpers.h"
using engine::Clock;

TEST(Dates, TicksCanBeASecondEarlyToStayBehindTheServer) {
  EXPECT_EQ(
      DateTimeHelpers::UnixTimeToTicks(0, DateTimeHelpers::Buffer::OneSecond), DateTimeHelpers::Epoch - Clock::TicksPerSecond);
}

TEST(Dates, LargeNumbersAreTicksAndSmallOnesSeconds) {
  constexpr int64_t limit = 10'000'000'000'000;  // as seconds, in the year 318,857
  EXPECT_EQ(DateTimeHelpers::UnixTimeToTicks(limit + 1), limit + 1) << "ticks stay as they are";
  EXPECT_EQ(DateTimeHelpers::TicksToUnixTime(limit - 1), limit - 1) << "seconds stay as they are";
}

TEST(Dates, SecondsAreRoundedTowardsZero) {
  const int64_t ticks = DateTimeHelpers::Epoch - Clock::TicksPerSecond * 3 / 2;  // 1.5 s before 1970
  // Rounding down would give -2 instead.
  EXPECT_EQ(DateTimeHelpers::TicksToUnixTime(ticks), -1);
}

// In CoreExtensions, time stamps are in milliseconds.
TEST(Dates, MillisecondsSince1970BecomeDates) {
  using namespace CoreExtensions;
  // 86,400,000 ms are exactly 24 hours, so this is the first moment of January 2.
  const std::optional<DateTime> nextDay = ToHumanTime("86400000");
  // Ends the test if there is no date, since the next line dereferences it.
  ASSERT_TRUE(nextDay);
  EXPECT_TRUE(IsOnSameDayAs(*nextDay, /*day=*/2, /*month=*/1, /*year=*/1970));
  EXPECT_EQ(ToUnixTime(ToHumanTime(int64_t(1'500))), 1'500);
  EXPECT_FALSE(ToHumanTime("9999999999999999")) << "is after the year 9999";
  EXPECT_FALSE(ToHumanTime("abc")) << "isn't a number";
}
