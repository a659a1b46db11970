/*
 * Checks the engine's curves, its random numbers and its handling of UTF-8 text, each against
 * values worked out beforehand. The tests share no state except the random generator, which its
 * test seeds first.
 */
#include <gtest/gtest.h>
#include "engine/core/Curve.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
using namespace engine;

TEST(Curve, RunsThroughItsKeysAndStaysFlatBeyond) {
  const Curve lines = Curve::Lines({{0, 1}, {1, 3}, {3, -1}});
  struct Case {
    float at;
    float value;
  };
  for (Case c : {Case{-5, 1}, {0, 1}, {.25f, 1.5f}, {1, 3}, {2, 1}, {3, -1}, {9, -1}})
    EXPECT_NEAR(lines.Evaluate(c.at), c.value, 1e-5f) << c.at;
  // Ease gives 3t² - 2t³ here: .1875 - .03125 = .15625 at t = .25.
  EXPECT_NEAR(Curve::Ease(0, 0, 1, 1).Evaluate(.25f), .15625f, 1e-6f);
  EXPECT_EQ(Curve().Evaluate(4), 0);
  // An infinite tangent holds the key's value until the next key.
  EXPECT_EQ(Curve({{0, 2, 0, INFINITY}, {1, 5}}).Evaluate(.9f), 2);
}

TEST(Random, RepeatsFromItsSeed) {
  Random::Seed(42);
  const uint32_t first = Random::Shared().Next(), second = Random::Shared().Next();
  EXPECT_EQ(first, 1776835114u);
  EXPECT_EQ(second, 4165204688u);
  int least = INT32_MAX, most = INT32_MIN;
  for (int i = 0; i < 1000; ++i) {
    // The full span of int doesn't fit into an int, so the width must not be computed in one.
    const int n = Random::Range(INT32_MIN, INT32_MAX), few = Random::Range(3, 6);
    least = std::min(least, n);
    most = std::max(most, n);
    ASSERT_GE(few, 3);
    ASSERT_LT(few, 6);
  }
  EXPECT_LT(least, -2000000000);
  EXPECT_GT(most, 2000000000);
  EXPECT_EQ(Random::Range(7, 7), 7);
}

TEST(Text, ChangesCaseBeyondAscii) {
  EXPECT_EQ(ToUpper("große Straße, ёлка, čaj, ÿ"), "GROßE STRAßE, ЁЛКА, ČAJ, Ÿ");
  EXPECT_EQ(ToLower("ÀÉÖ ЖУК ΣΑΣ"), "àéö жук σασ");
  EXPECT_TRUE(EqualIgnoringCase("Žluť", "ŽLUŤ"));
  EXPECT_EQ(CountCharacters("日本"), 2);
  // The first two bytes of a three-byte character, then "x". Both are taken as one replacement
  // character.
  std::string_view broken = "\xE6\x97x";
  EXPECT_EQ(TakeCharacter(broken), 0xFFFDu);
  EXPECT_EQ(broken, "x");
}
