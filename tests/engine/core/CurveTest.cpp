/*
 * Evaluates curves at, between and beyond their keys, where the value of the nearest end
 * continues.
 */
#include <gtest/gtest.h>
#include "engine/core/Curve.h"
using namespace engine;

TEST(Curve, LinesRunThroughTheirPointsAndStayLevelBeyond) {
  const Curve lines = Curve::Lines({{0, 1}, {1, 3}, {3, -1}});
  const struct {
    float time;
    float value;
  } cases[] = {{-5, 1}, {0, 1}, {.25f, 1.5f}, {1, 3}, {2, 1}, {3, -1}, {9, -1}};
  for (const auto& [time, value] : cases) EXPECT_NEAR(lines.Evaluate(time), value, 1e-5f) << time;
}

TEST(Curve, AnEaseIsLevelAtBothEnds) {
  const Curve ease = Curve::Ease(0, 0, 1, 1);
  // A smooth ease has only reached about 0.000003 here, while a straight line would already be at
  // 0.001.
  EXPECT_NEAR(ease.Evaluate(.001f), 0, 1e-5f);
  EXPECT_NEAR(ease.Evaluate(.5f), .5f, 1e-6f);
  EXPECT_NEAR(ease.Evaluate(.999f), 1, 1e-5f);
}

TEST(Curve, AnInfiniteTangentIsAStep) {
  // The first value holds right up to the next key.
  const Curve step({{.time = 0, .value = 2, .outTangent = INFINITY}, {.time = 1, .value = 5}});
  EXPECT_EQ(step.Evaluate(.9f), 2);
  EXPECT_EQ(step.Evaluate(1), 5);
}

TEST(Curve, WithoutKeysItIsZero) { EXPECT_EQ(Curve().Evaluate(4), 0); }
