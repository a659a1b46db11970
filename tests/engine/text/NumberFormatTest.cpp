/*
 * Checks the patterns by which FormatNumber writes a number, and then Format, which inserts values
 * into a text and applies the same kind of pattern after a colon.
 */
#include <gtest/gtest.h>
#include "engine/text/NumberFormat.h"
using namespace engine;

// ---- numbers

TEST(NumberFormat, AZeroIsADigitThatIsAlwaysShown) {
  EXPECT_EQ(FormatNumber(7, "00"), "07");
  // A # shows its digit only if needed; without decimals, the point goes too.
  EXPECT_EQ(FormatNumber(2, "0.##"), "2");
  EXPECT_EQ(FormatNumber(1.5f, "0.##"), "1.5");
  EXPECT_EQ(FormatNumber(2, "0.0#"), "2.0");
  EXPECT_EQ(FormatNumber(.5, "#.0"), ".5");
}

TEST(NumberFormat, HalvesAreRoundedAwayFromZero) {
  EXPECT_EQ(FormatNumber(.15f, "0.0"), "0.2");
  // 2.25 is exact in binary, so this is a true half; rounding to even would give 2.2.
  EXPECT_EQ(FormatNumber(2.25, "F1"), "2.3");
  // The carry runs through all digits and adds one in front.
  EXPECT_EQ(FormatNumber(9.996, "0.00"), "10.00");
  EXPECT_EQ(FormatNumber(1.501, "0.##"), "1.5");
}

TEST(NumberFormat, ACommaGroupsThousands) {
  EXPECT_EQ(FormatNumber(0, "#,0"), "0");
  EXPECT_EQ(FormatNumber(999, "###,##0"), "999");
  EXPECT_EQ(FormatNumber(1234567, "#,##0"), "1,234,567");
  EXPECT_EQ(FormatNumber(1e12, "#,##0"), "1,000,000,000,000");
}

TEST(NumberFormat, APercentSignMultipliesByAHundred) {
  EXPECT_EQ(FormatNumber(.256, "0.0%"), "25.6%");
  EXPECT_EQ(FormatNumber(7, "00\\%"), "07%") << "a backslash takes away its meaning";
}

TEST(NumberFormat, SectionsAreForPositiveNegativeAndZero) {
  const char* pattern = "+0;-0;none";
  EXPECT_EQ(FormatNumber(5, pattern), "+5");
  // The minus comes from the pattern, as a section of its own gets the number without its sign.
  EXPECT_EQ(FormatNumber(-5, pattern), "-5");
  EXPECT_EQ(FormatNumber(0, pattern), "none");
  EXPECT_EQ(FormatNumber(1234, "##,0+;##,0;##,0"), "1,234+") << "a sign may also follow";
}

TEST(NumberFormat, ANegativeNumberThatIsRoundedToZeroHasNoMinus) {
  EXPECT_EQ(FormatNumber(-.2, "0"), "0");
  // The section is chosen after rounding: -.2 becomes 0, so the braces for negative numbers don't
  // appear.
  EXPECT_EQ(FormatNumber(-.2, "0;(0)"), "0");
  EXPECT_EQ(FormatNumber(-.2, "+0;-0;none"), "none");
}

TEST(NumberFormat, HasStandardPatterns) {
  EXPECT_EQ(FormatNumber(1234.5, "n0"), "1,235");
  EXPECT_EQ(FormatNumber(1234.5, "n2"), "1,234.50");
  EXPECT_EQ(FormatNumber(5, "D2"), "05");
  // The 2 counts digits, not the minus.
  EXPECT_EQ(FormatNumber(-5, "D2"), "-05");
}

TEST(NumberFormat, OtherCharactersAreCopied) {
  EXPECT_EQ(FormatNumber(7, "00:"), "07:");
  EXPECT_EQ(FormatNumber(7, ":00"), ":07");
  EXPECT_EQ(FormatNumber(12, "0\\m"), "12m");
  EXPECT_EQ(FormatNumber("text", "0"), "text");
}

TEST(NumberFormat, QuotedCharactersHaveNoMeaning) {
  EXPECT_EQ(FormatNumber(7, "0'%'"), "7%");
  // The quoted semicolon begins no section and the quoted 0 takes no digit, so the 7 goes to the
  // last 0.
  EXPECT_EQ(FormatNumber(7, "'0;'0"), "0;7");
  EXPECT_EQ(FormatNumber(7, "0\" .0, \""), "7 .0, ");
}

// ---- texts with values

TEST(NumberFormat, ValuesAreInsertedByTheirIndex) {
  // 7.25 is rounded to 7.3 and then filled up to two digits before the point.
  EXPECT_EQ(Format("{0:00}:{1:00.0} {2}", {3, 7.25, "left"}), "03:07.3 left");
  EXPECT_EQ(Format("{{0}}", {3}), "{0}") << "double braces stand for single ones";
}

TEST(NumberFormat, InvalidPlaceholdersThrow) {
  // With one value, index 1 is already out of range.
  for (const char* invalid : {"{1}", "{0", "{x}", "{}"}) EXPECT_THROW(Format(invalid, {1}), std::invalid_argument) << invalid;
}
