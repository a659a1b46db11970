/*
 * Checks which texts a pattern with * and ? matches.
 */
#include <gtest/gtest.h>
#include "core/Wildcard.h"

static bool Matches(const char* pattern, const char* text) { return Wildcard(pattern).IsMatch(text); }

TEST(Wildcard, StarMatchesAnyText) {
  EXPECT_TRUE(Matches("front_*", "front_a"));
  EXPECT_TRUE(Matches("front_*", "front_"));
  // A star may take several characters or none; here each of the three takes "xx".
  EXPECT_TRUE(Matches("*a*b*", "xxaxxbxx"));
}

TEST(Wildcard, QuestionMarkMatchesOneCharacter) {
  EXPECT_TRUE(Matches("a?c", "aёc")) << "one character, though it has two bytes";
  EXPECT_FALSE(Matches("a?c", "ac"));
}

TEST(Wildcard, MatchesTheWholeText) {
  EXPECT_FALSE(Matches("front_*", "a_front_"));
  // The text must end with b, so the x after it prevents a match.
  EXPECT_FALSE(Matches("*a*b", "xaxbx"));
  EXPECT_TRUE(Matches("", ""));
}

TEST(Wildcard, OtherCharactersMatchThemselves) {
  EXPECT_TRUE(Matches("front", "FRONT")) << "in either case";
  // A dot isn't a wildcard, unlike in a regular expression.
  EXPECT_FALSE(Matches("a.c", "abc"));
}
