/*
 * Pins down the exact texts that the formatting helpers return for numbers, times, distances,
 * prices, names and versions. Each function is called directly with a value and its result
 * compared with a literal, so the cases also document where values are rounded and where they are
 * cut off. The only shared state is the language, which decides the separators in numbers and
 * distances.
 */
#include <gtest/gtest.h>
#include "game/data/DCopy.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace StringHelpers;

// ---- numbers

TEST(StringHelpers, NumbersAreRoundedAndHaveThousandsSeparators) {
  EXPECT_EQ(FormatValueCommas(1234567), "1,234,567");
  // Rounding may add a digit, so the separator has to be placed after it.
  EXPECT_EQ(FormatValueCommas(999.6), "1,000");
  EXPECT_EQ(FormatValueCommas(1234.5678, /*decimalPoints=*/2), "1,234.57");
  EXPECT_EQ(FormatValueCommas(5, /*decimalPoints=*/-1), "5");
  // Ties are rounded away from zero: .25 becomes .3 here, also for a negative number.
  EXPECT_EQ(FormatValueCommas(-123456.25, /*decimalPoints=*/1), "-123,456.3");
  EXPECT_EQ(FormatValueCommas(-100), "-100");
  EXPECT_EQ(FormatValueCommas(-.2), "0");  // not "-0"
}

TEST(StringHelpers, LargeValuesAreRoundedToTheirUnit) {
  EXPECT_EQ(FormatLargeValue(999), "999");
  // 15.7 thousands are rounded to 16. A value below 1,000 is shown in full.
  EXPECT_EQ(FormatLargeValue(15700), "16K");
  EXPECT_EQ(FormatLargeValue(1234567), "1M");
  EXPECT_EQ(FormatLargeValue(123456789), "123M");
  // There is no unit above the billion, so 2.5e12 becomes 2,500 of them.
  EXPECT_EQ(FormatLargeValue(2.5e12), "2,500B");  // the largest unit
}

TEST(StringHelpers, WholePercentagesAreCutOffAndThoseWithADecimalRounded) {
  // 25.6% is shown as 25%, and 99.9% as 99, so a whole percentage never claims more than was
  // reached.
  EXPECT_EQ(FormatValueAsPercent(.256f, /*includeSign=*/true), "25%");
  EXPECT_EQ(FormatValueAsPercent(.999f, /*includeSign=*/false), "99");
  EXPECT_EQ(FormatValueAsPercentWithDecimal(.12345f, /*includeSign=*/true), "12.3%");
  // A decimal that is zero is left out: "50", not "50.0".
  EXPECT_EQ(FormatValueAsPercentWithDecimal(.5f, /*includeSign=*/false), "50");
}

TEST(StringHelpers, NumbersFollowTheLanguage) {
  const struct {
    DCopy::eLanguage language;
    std::string number;
    std::string distance;
  } cases[] = {
      {DCopy::eLanguage::de, "1.234.567,5", "0,76 mi"},
      {DCopy::eLanguage::fr, "1\u00A0234\u00A0567,5", "0,76 mi"},  // with non-breaking spaces
      {DCopy::eLanguage::ja, "1,234,567.5", "0.76 mi"},
  };
  for (auto& [language, number, distance] : cases) {
    // The language applies to all later calls, not just to the next one, so it is set anew for
    // each case.
    DCopy::SetLanguage(language);
    EXPECT_EQ(FormatValueCommas(1234567.5, /*decimalPoints=*/1), number);
    EXPECT_EQ(FormatDistance(1234.5f), distance);
  }
}

// ---- times

// s
constexpr float minute = 60;
constexpr float hour = 60 * minute;
constexpr float day = 24 * hour;

TEST(StringHelpers, TimersShowTheirTwoLargestUnits) {
  // 330 s are 5 minutes and 30 seconds. In the next case the 5 seconds are dropped, as hours and
  // minutes are the two largest units.
  EXPECT_EQ(FormatTimeGreatestDHMS(5 * minute + 30), "<b>05</b>M <b>30</b>S");
  EXPECT_EQ(FormatTimeGreatestDHMS(hour + 2 * minute + 5), "<b>01</b>H <b>02</b>M");
  EXPECT_EQ(FormatTimeGreatestDHMSNoBold(day + hour), "01D 01H");
  EXPECT_EQ(FormatTimeGreatestDHMSNoBold(59), "00M 59S");  // minutes and seconds are the smallest pair
}

TEST(StringHelpers, ShortTimersOmitUnitsThatAreZero) {
  // The minutes are zero and vanish together with their unit and the blank before them.
  EXPECT_EQ(FormatTimeGreatestHideZeroUnit(hour), "1H");
  EXPECT_EQ(FormatTimeGreatestHideZeroUnit(2 * hour + minute), "2H 1M");
  EXPECT_EQ(FormatTimeGreatestHideZeroUnit(10 * minute), "10M");
  EXPECT_EQ(FormatTimeGreatestHideZeroUnit(day), "1D");
  EXPECT_EQ(FormatTimeGreatestHideZeroUnit(45), " 45S");  // the blank before the second unit stays
  EXPECT_EQ(FormatTimeGreatestHideZeroUnitBold(hour + 2 * minute + 5), "<b>1</b>H <b>2</b>M");
}

TEST(StringHelpers, ClocksCountHoursBeyondADay) {
  constexpr float time = hour + 2 * minute + 5;
  EXPECT_EQ(FormatTimeHHMMSS(time), "01:02:05");
  // The sign stands once in front of the whole time, not before each part.
  EXPECT_EQ(FormatTimeHHMMSS(-time), "-01:02:05");
  // 90,000 s are a day and an hour, shown as 25 hours because this format has no days.
  EXPECT_EQ(FormatTimeHHMMSS(day + hour), "25:00:00");
  EXPECT_EQ(FormatTimeHHMM(time), "01:02");
  EXPECT_EQ(FormatTimeMMSS(time), "02:05");  // without the hours
}

TEST(StringHelpers, RaceTimesHaveFractionsThatAreCutOff) {
  constexpr float time = minute + 23.456f;
  // Rounding would give .46, but a race time must not look slower than it was.
  EXPECT_EQ(FormatTimeMMSScs(time), "01:23.45");
  EXPECT_EQ(FormatTimeMMSSms(time), "01:23.456");
  // Returns just the milliseconds within the current second, without minutes and seconds.
  EXPECT_EQ(FormatTimeMS(time), "456");
}

// ---- distances, prices, names

TEST(StringHelpers, DistancesAreInMilesUntilThePlayerChoosesKilometers) {
  // 1234.5 m are about 0.767 miles. With two decimals this is cut off to 0.76, while the variant
  // with one decimal rounds it to 0.8.
  EXPECT_EQ(FormatDistance(1234.5f), "0.76 mi");
  EXPECT_EQ(FormatDistance(1234.5f, {.blankSpaceBetweenValueAndUnit = false}), "0.76mi");
  EXPECT_EQ(FormatDistanceOnDecimal(1234.5f, /*includeUnits=*/false), "0.8");
}

TEST(StringHelpers, PricesHaveASmallCurrencySymbolAndSmallCents) {
  // A symbol in front becomes small. The decimal separator disappears, and a blank inside the
  // small part keeps the cents apart from the 4.
  EXPECT_EQ(CurrencyString_SuperscriptCents("$4.99"), "<sup>$</sup>4<sup> 99</sup>");
  // A symbol after the number keeps its size.
  EXPECT_EQ(CurrencyString_SuperscriptCents("4,99 €"), "4<sup> 99</sup> €");
  // The last separator has two digits after it and marks the cents, while the one before three
  // digits stays as it is. This works with points and commas in either role.
  EXPECT_EQ(CurrencyString_SuperscriptCents("1,299.99"), "1,299<sup> 99</sup>");
  EXPECT_EQ(CurrencyString_SuperscriptCents("1.299,99 €"), "1.299<sup> 99</sup> €");
  // Three digits after the comma are thousands, so this price has no cents.
  EXPECT_EQ(CurrencyString_SuperscriptCents("¥1,200"), "<sup>¥</sup>1,200");
  EXPECT_EQ(CurrencyString_SuperscriptCents("¥480"), "<sup>¥</sup>480");
  EXPECT_EQ(CurrencyString_SuperscriptCents("€"), "€");  // without a number
}

TEST(StringHelpers, NamesLoseTheEmojiThatFontsLack) {
  // Only the emoji goes. The blank before it stays.
  EXPECT_EQ(FilterOutEmoji("Kim 🚗"), "Kim ");
  EXPECT_EQ(FilterOutEmoji("😀🚗"), "☺️");  // stands for a name of which nothing is left
  // A name that was empty from the start gets no substitute, unlike one that the filter has
  // emptied.
  EXPECT_EQ(FilterOutEmoji(""), "");
}

TEST(StringHelpers, VersionsAreCutAfterSomePoints) {
  EXPECT_EQ(GetVersionPoints("1.8.01b2038", 1), "1");
  EXPECT_EQ(GetVersionPoints("1.8.01b2038", 2), "1.8");
  // The version has only two points, so a request for three parts returns all of it, including the
  // letters of the build.
  EXPECT_EQ(GetVersionPoints("1.8.01b2038", 3), "1.8.01b2038");
  EXPECT_EQ(GetVersionPoints("1.8", 0), "1.8");  // 0: the whole version
}

// Whatever colours the text must be left out as well, or the result would no longer count as
// empty.
TEST(StringHelpers, AnEmptyTextStaysEmptyInYellow) { EXPECT_EQ(MakeYellow(""), ""); }
