#include <gtest/gtest.h>
#include "core/float16.h"

static uint16_t Bits(float single) { return float16::GetBits(single); }

TEST(Float16, TruncatesTowardsZero) {
  struct Case {
    float single;
    uint16_t bits;
  };
  const Case cases[] = {
      {1, 0x3C00}, {.1f, 0x2E66}, {65504, 0x7BFF},  // the largest number
      {65519.9f, 0x7BFF},                           // truncated to the largest number
      {65536, 0x7C00},                              // too large: infinity
      {-70000, 0xFC00},                             // minus infinity
      {INFINITY, 0x7C00}, {5.9604645e-8f, 1},       // the smallest number
      {5.9e-8f, 0},                                 // too small
      {-1e-10f, 0x8000},                            // -0
      {std::bit_cast<float>(0x7FC00000), 0x7E00},   // NaN
      {std::bit_cast<float>(0x7F800001), 0x7C00},   // a NaN that becomes infinity, since its fraction is truncated to 0
  };
  for (const Case& c : cases) EXPECT_EQ(Bits(c.single), c.bits) << c.single;
}

TEST(Float16, EveryValueSurvivesARoundTrip) {
  for (int bits = 0; bits < 0x10000; ++bits) {
    const float16 half = float16::Tofloat16(uint16_t(bits));
    ASSERT_EQ(Bits(float(half)), bits);
    ASSERT_EQ(float16::GetBits(float16::Tofloat16(float16::GetBytes(half), 0)), bits);
  }
}

TEST(Float16, EpsilonIsTheSmallestNumber) { EXPECT_EQ(float(float16::Epsilon), 5.9604645e-8f); }

TEST(Float16, NeedsTwoBytes) {
  EXPECT_THROW(float16::Tofloat16(std::array<uint8_t, 2>{}, /*startIndex=*/1), std::invalid_argument);
}

TEST(Float16, EqualityComparesBitsAndOrderComparesValues) {
  const float16 nan = float16::NaN;
  const float16 zero;
  const float16 minusZero = -zero;
  EXPECT_FALSE(nan == nan);
  EXPECT_TRUE(nan.Equals(nan));
  EXPECT_FALSE(zero == minusZero);
  EXPECT_TRUE(zero <= minusZero);
  EXPECT_TRUE(minusZero >= zero);
  EXPECT_FALSE(nan <= nan);
  EXPECT_EQ(float16::Sign(minusZero), 0);
  EXPECT_THROW(float16::Sign(nan), std::domain_error);
  EXPECT_EQ(nan.CompareTo(zero), -1);
  EXPECT_EQ(zero.CompareTo(minusZero), 0);
}

TEST(Float16, IsReadFromText) {
  EXPECT_EQ(float16::Parse(" -1.5e0 "), float16(-1.5f));
  EXPECT_EQ(float16::Parse("1e50"), float16::PositiveInfinity);
  EXPECT_THROW(float16::Parse("1,5"), std::invalid_argument);
}

TEST(Float24, KeepsThreeBytes) {
  EXPECT_EQ(float24(.1f).ToBytes(), (std::array<uint8_t, 3>{0xCC, 0xCC, 0x3D}));
  EXPECT_EQ(float(float24(.1f)), .099998474f);
  EXPECT_EQ(float(float24(5)), 5);
  EXPECT_EQ(float(float24::ToFloat24(float24(.1f).ToBytes(), 0)), .099998474f);
  EXPECT_THROW(float24::ToFloat24(std::array<uint8_t, 3>{}, 1), std::invalid_argument);
}
