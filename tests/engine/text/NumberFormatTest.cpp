#include <gtest/gtest.h>
#include "engine/text/NumberFormat.h"
using namespace engine;

struct FormatCase {
  FormatValue value;
  const char* pattern;
  const char* text;
};
static void ExpectTexts(std::initializer_list<FormatCase> cases) {
  for (auto& [value, pattern, text] : cases) EXPECT_EQ(FormatNumber(value, pattern), text) << value.text << " as " << pattern;
}

TEST(NumberFormat, AZeroIsADigitThatIsAlwaysShown) {
  ExpectTexts({{7, "00", "07"}, {2, "0.##", "2"}, {1.5f, "0.##", "1.5"}, {2, "0.0#", "2.0"}, {.5, "#.0", ".5"}});
}

TEST(NumberFormat, HalvesAreRoundedAwayFromZero) {
  ExpectTexts({{.15f, "0.0", "0.2"}, {2.25, "F1", "2.3"}, {9.996, "0.00", "10.00"}, {1.501, "0.##", "1.5"}});
}

TEST(NumberFormat, ACommaGroupsThousands) {
  ExpectTexts({{1234567, "#,##0", "1,234,567"}, {999, "###,##0", "999"}, {0, "#,0", "0"}, {1e12, "#,##0", "1,000,000,000,000"}});
}

TEST(NumberFormat, SectionsAreForPositiveNegativeAndZero) {
  const char* pattern = "+0;-0;0";
  ExpectTexts({{5, pattern, "+5"}, {-5, pattern, "-5"}, {0, pattern, "0"}});
  ExpectTexts({{1234, "##,0+;##,0;##,0", "1,234+"}});  // a sign may also follow
}

TEST(NumberFormat, ANegativeNumberThatIsRoundedToZeroHasNoMinus) {
  ExpectTexts({{-.2, "0", "0"}, {-.2, "0;(0)", "0"}, {-.2, "+0;-0;none", "none"}});
}

TEST(NumberFormat, HasStandardPatterns) {
  ExpectTexts({{1234.5, "n0", "1,235"}, {1234.5, "n2", "1,234.50"}, {5, "D2", "05"}, {-5, "D2", "-05"}});
}

TEST(NumberFormat, OtherTextsAreCopied) {
  ExpectTexts({{7, "00:", "07:"}, {7, ":00", ":07"}, {12, "0\\m", "12m"}, {12, "'x'0", "x12"}, {"text", "0", "text"}});
}

TEST(NumberFormat, QuotedCharactersHaveNoMeaning) {
  ExpectTexts({{7, "0'%'", "7%"}, {7, "'0;'0", "0;7"}, {7, "0\" .0, \"", "7 .0, "}});
}

TEST(NumberFormat, APercentSignMultipliesByAHundred) { ExpectTexts({{.256, "0.0%", "25.6%"}, {7, "00\\%", "07%"}}); }

TEST(NumberFormat, ValuesAreInsertedByTheirIndex) {
  EXPECT_EQ(Format("{0:00}:{1:00.0} {2} {{0}}", {3, 7.25, "left"}), "03:07.3 left {0}");
  EXPECT_EQ(Format("0-{0:n0}", {1500}), "0-1,500");
}

TEST(NumberFormat, InvalidPlaceholdersThrow) {
  for (const char* invalid : {"{1}", "{0", "{x}", "{}"}) EXPECT_THROW(Format(invalid, {1}), std::invalid_argument) << invalid;
}
