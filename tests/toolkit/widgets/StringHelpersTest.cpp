#include <gtest/gtest.h>
#include "game/data/DCopy.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace StringHelpers;

TEST(StringHelpers, Numbers) {
  const struct {
    std::string shown;
    std::string expected;
  } cases[] = {{FormatValueCommas(1234567), "1,234,567"}, {FormatValueCommas(999.6), "1,000"},
      {FormatValueCommas(1234.5678, 2), "1,234.57"}, {FormatValueCommas(5, -1), "5"},
      {FormatValueCommas(-123456.25, 1), "-123,456.3"}, {FormatValueCommas(-100), "-100"}, {FormatValueCommas(-.2), "0"},
      {FormatLargeValue(1234567), "1M"}, {FormatLargeValue(123456789), "123M"}, {FormatLargeValue(15700), "16K"},
      {FormatLargeValue(999), "999"}, {FormatLargeValue(2.5e12), "2,500B"}, {FormatValueAsPercent(.256f, true), "25%"},
      {FormatValueAsPercent(.999f, false), "99"}, {FormatValueAsPercentWithDecimal(.12345f, true), "12.3%"},
      {FormatValueAsPercentWithDecimal(.5f, false), "50"}};
  for (auto& c : cases) EXPECT_EQ(c.shown, c.expected);
}

TEST(StringHelpers, NumbersInOtherLanguages) {
  using L = DCopy::eLanguage;
  const L before = DCopy::Language();
  const struct {
    L language;
    std::string large;
    std::string distance;
  } cases[] = {{L::de, "1.234.567,5", "0,76mi"}, {L::fr, "1\u00A0234\u00A0567,5", "0,76mi"}, {L::ja, "1,234,567.5", "0.76mi"}};
  for (auto& c : cases) {
    DCopy::SetLanguage(c.language);
    EXPECT_EQ(FormatValueCommas(1234567.5, 1), c.large);
    EXPECT_EQ(FormatDistance(1234.5f, {.blankSpaceBetweenValueAndUnit = false}), c.distance);
  }
  DCopy::SetLanguage(before);
}

TEST(StringHelpers, Times) {
  const struct {
    std::string shown;
    std::string expected;
  } cases[] = {{FormatTimeGreatestDHMS(330), "<b>05</b>M <b>30</b>S"}, {FormatTimeGreatestDHMS(3725), "<b>01</b>H <b>02</b>M"},
      {FormatTimeGreatestDHMSNoBold(90000), "01D 01H"}, {FormatTimeGreatestDHMSNoBold(59), "00M 59S"},
      {FormatTimeGreatestHideZeroUnit(3600), "1H"}, {FormatTimeGreatestHideZeroUnit(7260), "2H 1M"},
      {FormatTimeGreatestHideZeroUnit(600), "10M"}, {FormatTimeGreatestHideZeroUnit(86400), "1D"},
      {FormatTimeGreatestHideZeroUnit(45), " 45S"}, {FormatTimeGreatestHideZeroUnitBold(3725), "<b>1</b>H <b>2</b>M"},
      {FormatTimeHHMMSS(3725), "01:02:05"}, {FormatTimeHHMMSS(-3725), "-01:02:05"}, {FormatTimeHHMMSS(90000), "25:00:00"},
      {FormatTimeHHMM(3725), "01:02"}, {FormatTimeMMSS(3725), "02:05"}, {FormatTimeMMSScs(83.456f), "01:23.45"},
      {FormatTimeMMSSms(83.456f), "01:23.456"}, {FormatTimeMS(83.456f), "456"}};
  for (auto& c : cases) EXPECT_EQ(c.shown, c.expected);
}

TEST(StringHelpers, Distances) {  // in miles, until the player's settings say otherwise
  EXPECT_EQ(FormatDistance(1234.5f, {.blankSpaceBetweenValueAndUnit = false}), "0.76mi");
  EXPECT_EQ(FormatDistance(1234.5f), "0.76 mi");
  EXPECT_EQ(FormatDistanceOnDecimal(1234.5f, /*includeUnits=*/false), "0.8");
}

TEST(StringHelpers, Texts) {
  const struct {
    std::string shown;
    std::string expected;
  } cases[] = {{CurrencyString_SuperscriptCents("$4.99"), "<sup>$</sup>4<sup> 99</sup>"},
      {CurrencyString_SuperscriptCents("4,99 €"), "4<sup> 99</sup> €"},
      {CurrencyString_SuperscriptCents("1,299.99"), "1,299<sup> 99</sup>"},
      {CurrencyString_SuperscriptCents("¥480"), "<sup>¥</sup>480"}, {CurrencyString_SuperscriptCents("€"), "€"},
      {FilterOutEmoji("😀🚗"), "☺️"}, {FilterOutEmoji("Kim 🚗"), "Kim "}, {FilterOutEmoji(""), ""},
      {GetVersionPoints("1.8.01b2038", 2), "1.8"}, {GetVersionPoints("1.8.01b2038", 1), "1"},
      {GetVersionPoints("1.8.01b2038", 3), "1.8.01b2038"}, {GetVersionPoints("1.8", 0), "1.8"}, {MakeYellow(""), ""}};
  for (auto& c : cases) EXPECT_EQ(c.shown, c.expected);
}
