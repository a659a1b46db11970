/*
 * Checks list rotation, the change between lists and matrices, joining, and the conversion of
 * dates between ticks, Unix seconds and Unix milliseconds.
 */
#include <gtest/gtest.h>
#include "core/extensions/ArrayExtensions.h"
#include "core/extensions/CoreExtensions.h"
#include "core/extensions/DateTimeHelpers.h"

TEST(ArrayExtensions, ShiftRotatesAList) {
  const std::vector list{1, 2, 3, 4};
  EXPECT_EQ(ArrayExtensions::ShiftLeft(list, 1), (std::vector{2, 3, 4, 1}));
  EXPECT_EQ(ArrayExtensions::ShiftRight(list, 1), (std::vector{4, 1, 2, 3}));
  // A shift by the full length of 4 is a whole turn, so the list comes back unchanged.
  EXPECT_EQ(ArrayExtensions::ShiftRight(list, 4), list);
}

TEST(ArrayExtensions, ListBecomesAMatrixAndBack) {
  const std::vector list{1, 2, 3, 4, 5, 6};
  const ArrayExtensions::Matrix<int> rows = ArrayExtensions::ArrayToMatrix(list, 2);
  EXPECT_EQ(rows, (ArrayExtensions::Matrix<int>{{1, 2, 3}, {4, 5, 6}}));
  // Without row-major order the matrix is read column by column: 1 and 4, then 2 and 5, then 3 and
  // 6.
  EXPECT_EQ(ArrayExtensions::MatrixToArray(rows, /*rowMajor=*/false), (std::vector{1, 4, 2, 5, 3, 6}));
  EXPECT_THROW(ArrayExtensions::ArrayToMatrix(std::vector{1, 2, 3, 4, 5}, 2), std::runtime_error);  // 5 elements don't fill 2 rows
}

TEST(ArrayExtensions, ElementsAreJoined) {
  EXPECT_EQ(ArrayExtensions::GetElementsSeparatedBy(std::vector{1, 2, 3}, ", "), "1, 2, 3");
}

static constexpr int64_t epoch = DateTimeHelpers::Epoch, second = 10'000'000;

TEST(Dates, TheBufferSubtractsASecond) { EXPECT_EQ(DateTimeHelpers::UnixTimeToTicks(0, /*addBuffer=*/true), epoch - second); }

TEST(Dates, DistinguishTicksFromSeconds) {
  constexpr int64_t limit = 10'000'000'000'000;  // larger numbers are ticks
  EXPECT_EQ(DateTimeHelpers::UnixTimeToTicks(limit + 1), limit + 1);
  // 15'000'000 ticks before the epoch, divided by 10'000'000 per second, gives -1.5, and the
  // fraction is dropped.
  EXPECT_EQ(DateTimeHelpers::TicksToUnixTime(epoch - second * 3 / 2), -1) << "-1.5 s are rounded towards 0";
  EXPECT_EQ(DateTimeHelpers::TicksToUnixTime(limit - 1), limit - 1);
}

TEST(Dates, FromMillisecondsSince1970) {
  using namespace CoreExtensions;
  // 86'400'000 ms are exactly 24 hours, which leads to the 2nd of January; the arguments are day,
  // month and year.
  EXPECT_TRUE(IsOnSameDayAs(*ToHumanTime("86400000"), 2, 1, 1970));
  // The 999 ms beyond the full second have to survive the round trip.
  EXPECT_EQ(ToUnixTime(ToHumanTime(int64_t(1999))), 1999);
  EXPECT_FALSE(ToHumanTime("abc"));
  EXPECT_FALSE(ToHumanTime("9999999999999999")) << "after the year 9999";
}
