/*
 * Compares the results of text helpers with literal texts: time codes, changes of case, filled
 * placeholders, joined values and indented JSON. The tests share no state and need no order. Two
 * inputs hold Cyrillic letters, which take two bytes each in UTF-8, so a helper that works byte by
 * byte would fail here.
 */
#include <gtest/gtest.h>
#include "core/DzTools.h"
#include "core/SuperString.h"
#include "core/extensions/NorvUtils.h"
#include "core/extensions/TextExtensions.h"

using namespace Norv::Extensions;
using StringCollider::SuperString;

// ---- durations

TEST(TimeCode, HasMinutesAndSeconds) { EXPECT_EQ(DzTools::buildFullTimeCodeFromSeconds(61.9f), "01:01"); }

// The input is 7000 s, or 116:40. Only the minutes are capped at 99; the seconds stay 40 rather
// than becoming 59.
TEST(TimeCode, StopsAt99Minutes) {
  constexpr float seconds = 116 * 60 + 40;
  EXPECT_EQ(DzTools::buildFullTimeCodeFromSeconds(seconds), "99:40");
}

// ---- upper and lower case

TEST(TextCase, CamelCaseBecomesWords) { EXPECT_EQ(DzTools::ToUpperFromCamelCase("carSpeedMax"), "CAR SPEED MAX"); }

TEST(TextCase, WordsBecomeCamelCase) {
  EXPECT_EQ(ToCamelCase("my  var name"), "myVarName");
  EXPECT_EQ(ToCamelCase(" my var"), "myVar");
  EXPECT_EQ(ToCamelCase("   "), "");
  EXPECT_EQ(ToPascalCase("my var"), "MyVar");
}

TEST(TextCase, EachWordGetsACapital) { EXPECT_EQ(DzTools::ToCapitalCase("hello big ёж"), "Hello Big Ёж"); }

TEST(TextCase, EachSentenceGetsACapital) {
  EXPECT_EQ(DzTools::ToSentenceCase("one. 2 two"), "One. 2 Two") << "a digit isn't a letter, so the next word gets the capital";
}

// ---- placeholders

TEST(FormatVariables, InsertsValuesInTurn) {
  EXPECT_EQ(FormatVariables("{0} of {1}", 3, "five"), "3 of five");
  // Values are inserted one after the other into the whole text: {0} turns it into "{1}+{1}", then
  // 2 replaces both.
  EXPECT_EQ(FormatVariables("{0}+{1}", "{1}", 2), "2+2") << "the first value contains the placeholder for the second";
}

// ---- SuperString

TEST(SuperString, JoinsValuesOfAnyType) { EXPECT_EQ(SuperString::Format(1, " of ", 2.5f), "1 of 2.5"); }

TEST(SuperString, TruncateCountsCharactersNotBytes) { EXPECT_EQ(SuperString::Truncate("ёжик", 2), "ёж"); }

TEST(SuperString, RandomStringHasOnlyLettersAndDigits) {
  const std::string text = SuperString::RandomString(700);  // long enough to contain any character that may occur
  EXPECT_EQ(text.size(), 700u);
  // std::isalnum is undefined for negative values other than EOF, hence the unsigned char.
  EXPECT_TRUE(std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); })) << text;
}

// ---- JSON

TEST(FormatJson, IndentsListsAndMaps) {
  // Each level is indented by four blanks. The comma in "1,2" starts no new line.
  const char* indented = R"({
    "a":"1,2",
    "b":[
        2,
        3
    ]
})";
  EXPECT_EQ(NorvUtils::FormatJson(R"({"a":"1,2","b":[2,3]})"), indented);
}

// The escaped quote must not end the text, or the } and the comma after it would count as
// structure.
TEST(FormatJson, IgnoresBracketsWithinTexts) {
  const char* indented = R"([
    "\"},",
    1
])";
  EXPECT_EQ(NorvUtils::FormatJson(R"(["\"},",1])"), indented);
}

TEST(FormatJson, RefusesTooManyClosingBrackets) { EXPECT_THROW(NorvUtils::FormatJson("}"), std::invalid_argument); }
