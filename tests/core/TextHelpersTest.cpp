#include <gtest/gtest.h>
#include "core/DzTools.h"
#include "core/SuperString.h"
#include "core/Wildcard.h"
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/NorvUtils.h"
#include "core/extensions/TextExtensions.h"
using namespace engine;
using namespace Norv::Extensions;

TEST(Texts, TimesAreMinutesAndSeconds) {
  EXPECT_EQ(DzTools::buildFullTimeCodeFromSeconds(61.9f), "01:01");
  EXPECT_EQ(DzTools::buildFullTimeCodeFromSeconds(7000), "99:40") << "116:40 has too many minutes for two digits: they stop at 99";
}

TEST(Texts, CaseConversions) {
  EXPECT_EQ(DzTools::ToUpperFromCamelCase("carSpeedMax"), "CAR SPEED MAX");
  EXPECT_EQ(DzTools::ToCapitalCase("hello big ёж"), "Hello Big Ёж");
  EXPECT_EQ(DzTools::ToSentenceCase("one. 2 two"), "One. 2 Two") << "a digit isn't a letter, so the next word gets the capital";
  EXPECT_EQ(ToCamelCase("my  var name"), "myVarName");
  EXPECT_EQ(ToCamelCase(" my var"), "myVar");
  EXPECT_EQ(ToCamelCase("   "), "");
  EXPECT_EQ(ToPascalCase("my var"), "MyVar");
}

TEST(Texts, ValuesReplacePlaceholdersInTurn) {
  EXPECT_EQ(FormatVariables("{0} of {1}", 3, "five"), "3 of five");
  EXPECT_EQ(FormatVariables("{0}+{1}", "{1}", 2), "2+2") << "the first value contains the placeholder for the second";
}

TEST(SuperString, JoinsValuesOfAnyType) { EXPECT_EQ(StringCollider::SuperString::Format(1, " of ", 2.5f), "1 of 2.5"); }

TEST(SuperString, TruncateCountsCharactersNotBytes) { EXPECT_EQ(StringCollider::SuperString::Truncate("ёжик", 2), "ёж"); }

TEST(SuperString, RandomStringHasOnlyLettersAndDigits) {
  const std::string text = StringCollider::SuperString::RandomString(700);
  EXPECT_EQ(text.size(), 700u);
  EXPECT_TRUE(std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); })) << text;
}

TEST(FormatJson, IndentsListsAndMaps) {
  EXPECT_EQ(
      NorvUtils::FormatJson(R"({"a":"1,2","b":[2,3]})"), "{\n    \"a\":\"1,2\",\n    \"b\":[\n        2,\n        3\n    ]\n}");
  EXPECT_EQ(NorvUtils::FormatJson(R"(["\"},",1])"), "[\n    \"\\\"},\",\n    1\n]") << "brackets in texts don't count";
  EXPECT_THROW(NorvUtils::FormatJson("}"), std::invalid_argument);
}

TEST(Wildcard, MatchesTheWholeText) {
  struct Case {
    const char* pattern;
    const char* text;
    bool matches;
  };
  const Case cases[] = {
      {"front_*", "FRONT_a", true},
      {"front_*", "front_", true},
      {"front_*", "a_front_", false},
      {"a?c", "aёc", true},
      {"a?c", "ac", false},
      {"a.c", "abc", false},
      {"*a*b*", "xxaxxbxx", true},
      {"*a*b", "xaxbx", false},
      {"", "", true},
  };
  for (const Case& c : cases)
    EXPECT_EQ(Wildcard(c.pattern, /*ignoreCase=*/true).IsMatch(c.text), c.matches) << c.pattern << ' ' << c.text;
}

ENUM(eLetter, A, B, None = -1)
TEST(EnumHelpers, UnknownNamesGiveTheDefault) {
  EXPECT_EQ(EnumHelpers::ToEnum("b", eLetter::None), eLetter::B);
  EXPECT_EQ(EnumHelpers::ToEnumArray("A_B_", eLetter::None), (std::vector{eLetter::A, eLetter::B, eLetter::None}));
  EXPECT_EQ(EnumHelpers::ToEnumArray("", eLetter::A), std::vector{eLetter::A});
  EXPECT_EQ(EnumHelpers::GetName(eLetter(7), eLetter::B), "B");
}
