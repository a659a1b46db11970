/*
 * Checks the shapes of the easing curves and how they are read from JSON. Several tests go through
 * the enum's names, so a new curve is tested without changes here, provided that its name begins
 * with the right prefix.
 */
#include "engine/animation/Ease.h"
#include "engine/core/Value.h"
#include "tests/World.h"
using namespace engine;

TEST(Ease, BeginsAtZeroAndEndsAtOne) {
  for (auto& ease : EnumNames<Ease>::All()) {
    EXPECT_NEAR(Evaluate(Ease(ease.value), 0), 0, 1e-3f) << ease.name;
    EXPECT_NEAR(Evaluate(Ease(ease.value), 1), 1, 1e-3f) << ease.name;
  }
}

TEST(Ease, InBeginsSlowlyAndOutBeginsFast) {
  for (auto& ease : EnumNames<Ease>::All()) {
    const float early = Evaluate(Ease(ease.value), .25f);
    if (ease.name.starts_with("Out")) {
      EXPECT_GT(early, .25f) << ease.name;
    }
    // This also covers the "InOut" curves, which begin slowly too.
    if (ease.name.starts_with("In")) {
      EXPECT_LT(early, .25f) << ease.name;
    }
  }
}

TEST(Ease, InOutIsSymmetric) {
  for (auto& ease : EnumNames<Ease>::All())
    if (ease.name.starts_with("InOut")) {
      EXPECT_NEAR(Evaluate(Ease(ease.value), .5f), .5f, 1e-3f) << ease.name;
    }
}

// Values above 1 are intended here, so callers can't rely on a range of 0 to 1.
TEST(Ease, OutBackOvershoots) { EXPECT_GT(Evaluate(Ease::OutBack, .8f), 1); }

TEST(Ease, IsReadByItsName) {
  const Curve quadratic = ReadCurve(ReadJson(R"("InQuad")"));
  EXPECT_EQ(quadratic.Evaluate(.5f), .5f * .5f);
  EXPECT_THROW(ReadCurve(ReadJson(R"("InQaud")")), std::invalid_argument) << "a misspelt name";
}
