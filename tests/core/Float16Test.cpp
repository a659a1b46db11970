/*
 * Checks the conversion of floats to 16 and 24 bits and back, mostly by comparing bit patterns, as
 * these tell apart zeros of either sign and different NaNs. Further tests cover comparison, sign,
 * parsing and byte arrays that are too short.
 */
#include <gtest/gtest.h>
#include "core/float16.h"

TEST(Float16, TruncatesTowardsZero) {
  struct Case {
    const char* description;
    float single;
    uint16_t bits;
  };
  // For example, .1 is 1.6 · 2^-4. Its fraction .6 · 1024 = 614.4 is cut to 614 or 0x266, which
  // together with the exponent bits 0x2C00 makes 0x2E66.
  const Case cases[] = {
      {"one", 1, 0x3C00},
      {"a tenth", .1f, 0x2E66},
      {"the largest number", 65504, 0x7BFF},
      {"truncated to the largest number", 65519.9f, 0x7BFF},
      {"too large", 65536, 0x7C00},
      {"too low", -70000, 0xFC00},
      {"infinity", INFINITY, 0x7C00},
      {"the smallest number", 5.9604645e-8f, 1},
      {"too small", 5.9e-8f, 0},
      {"too small and negative", -1e-10f, 0x8000},
      {"not a number", std::bit_cast<float>(0x7FC00000), 0x7E00},
      {"not a number, but infinity once its fraction is truncated", std::bit_cast<float>(0x7F800001), 0x7C00},
  };
  for (const Case& c : cases) EXPECT_EQ(float16::GetBits(c.single), c.bits) << c.description;
}

TEST(Float16, EveryValueSurvivesARoundTrip) {
  // The counter is an int because a uint16_t would wrap to 0 before reaching 0x10000, and the loop
  // would never end.
  for (int bits = 0; bits < 0x10000; ++bits) {
    const float16 half = float16::Tofloat16(uint16_t(bits));
    ASSERT_EQ(float16::GetBits(float(half)), bits) << "as a float";
    ASSERT_EQ(float16::GetBits(float16::Tofloat16(float16::GetBytes(half), /*startIndex=*/0)), bits) << "as two bytes";
  }
}

TEST(Float16, EpsilonIsTheSmallestNumber) { EXPECT_EQ(float(float16::Epsilon), 5.9604645e-8f); }

TEST(Float16, NeedsTwoBytes) {
  const std::array<uint8_t, 2> bytes{};
  EXPECT_THROW(float16::Tofloat16(bytes, /*startIndex=*/1), std::invalid_argument);
}

TEST(Float16, EqualityComparesBits) {
  const float16 zero, minusZero = -zero;
  // The two zeros differ in their sign bit, so they are unequal here although the order below
  // treats them as the same.
  EXPECT_FALSE(zero == minusZero);
  EXPECT_FALSE(float16::NaN == float16::NaN);
  // Unlike the operator, Equals finds a NaN equal to itself.
  EXPECT_TRUE(float16::NaN.Equals(float16::NaN));
}

TEST(Float16, OrderComparesValues) {
  const float16 zero, minusZero = -zero;
  EXPECT_TRUE(zero <= minusZero);
  EXPECT_TRUE(minusZero >= zero);
  EXPECT_EQ(zero.CompareTo(minusZero), 0);
  EXPECT_FALSE(float16::NaN <= float16::NaN);
  EXPECT_EQ(float16::NaN.CompareTo(zero), -1) << "sorting needs a place for NaN: the first one";
}

TEST(Float16, NaNHasNoSign) {
  EXPECT_EQ(float16::Sign(-float16()), 0);
  EXPECT_THROW(float16::Sign(float16::NaN), std::domain_error);
}

TEST(Float16, IsReadFromText) {
  EXPECT_EQ(float16::Parse(" -1.5e0 "), float16(-1.5f));
  // A number beyond the range becomes infinity instead of an error.
  EXPECT_EQ(float16::Parse("1e50"), float16::PositiveInfinity);
  EXPECT_THROW(float16::Parse("1,5"), std::invalid_argument);
}

TEST(Float24, KeepsTheUpperThreeBytesOfAFloat) {
  const float24 tenth(.1f);  // 0x3DCCCCCD
  // The lowest byte comes first, and the last byte of the float, 0xCD, is dropped.
  EXPECT_EQ(tenth.ToBytes(), (std::array<uint8_t, 3>{0xCC, 0xCC, 0x3D}));
  EXPECT_EQ(float(tenth), std::bit_cast<float>(0x3DCCCC00));
  EXPECT_EQ(float(float24::ToFloat24(tenth.ToBytes(), /*startIndex=*/0)), float(tenth));
  // 5 is 0x40A00000 as a float. Its lowest byte is zero, so nothing is lost.
  EXPECT_EQ(float(float24(5)), 5);
}

TEST(Float24, NeedsThreeBytes) {
  const std::array<uint8_t, 3> bytes{};
  EXPECT_THROW(float24::ToFloat24(bytes, /*startIndex=*/1), std::invalid_argument);
}
