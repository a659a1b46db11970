/*
 * Checks the easing functions at their ends and at points in between where the value can be worked
 * out by hand. Arguments are the start, the end and the share of time that has passed.
 */
#include <gtest/gtest.h>
#include "core/EasyEases.h"

using Norv::EasyEases;

TEST(EasyEases, RunFromStartToEnd) {
  for (const auto& [name, value] : engine::EnumNames<EasyEases::EaseType>::All()) {
    const bool isExponential = name.find("Expo") != name.npos;
    // Over the distance of 10 used here, 2^-10 makes an offset of about .0098, just within .011.
    const float slack = isExponential ? .011f : 1e-4f;  // exponential easings begin at 2^-10 of the distance
    const auto ease = EasyEases::EaseType(value);
    EXPECT_NEAR(EasyEases::EaseValue(2, 12, 0, ease), 2, slack) << name;
    EXPECT_NEAR(EasyEases::EaseValue(2, 12, 1, ease), 12, slack) << name;
  }
}

TEST(EasyEases, SomeLeaveTheRangeOnTheirWay) {
  EXPECT_NEAR(EasyEases::easeInOutBack(0, 1, .25f), -.1f, .001f) << "first moves back by a tenth of the distance";
  // The swing fades with 2^(-10 · t), which at .15 is 2^-1.5 or about .354, so the value is about
  // 1.354.
  EXPECT_NEAR(EasyEases::easeOutElastic(0, 1, .15f), 1 + std::exp2(-1.5f), 1e-5f) << "the first swing beyond the end";
  EXPECT_NEAR(EasyEases::spring(0, 1, .5f), 1.051f, .001f) << "swings around the end";
}

TEST(EasyEases, FirstBounceIsAQuarterAsHighAsTheFall) {
  constexpr float fall = 1 / 2.75f;  // duration of the first fall; the ball needs half of it to rise again
  EXPECT_NEAR(EasyEases::easeOutBounce(0, 1, fall), 1, 1e-5f);
  EXPECT_NEAR(EasyEases::easeOutBounce(0, 1, fall * 1.5f), .75f, 1e-5f);
}

TEST(EasyEases, MostContinueBeyondTheEnd) {
  EXPECT_EQ(EasyEases::easeInQuad(0, 10, 1.5f), 22.5f);  // 10 · 1.5²
  EXPECT_EQ(EasyEases::linear(0, 10, 1.5f), 10) << "this one stops";
}

TEST(EasyEases, PunchCountsAsLinearSinceItHasNoEnd) { EXPECT_EQ(EasyEases::EaseValue(0, 10, .5f, EasyEases::EaseType::punch), 5); }

TEST(EasyEases, AnglesTakeTheShorterWay) {
  // From 350 to 10 the shorter way is 20 degrees up. Half of it gives 360, which isn't wrapped to
  // 0.
  EXPECT_EQ(EasyEases::clerp(350, 10, .5f), 360);
  EXPECT_EQ(EasyEases::clerp(10, 350, .5f), 0);
}
