#include <gtest/gtest.h>
#include "core/EasyEases.h"

using Norv::EasyEases;

TEST(EasyEases, RunFromStartToEnd) {
  for (const auto& [name, value] : engine::EnumNames<EasyEases::EaseType>::All()) {
    const bool isExponential = name.find("Expo") != name.npos;
    const float slack = isExponential ? .011f : 1e-4f;  // exponential easings begin at 2^-10 of the distance
    const auto ease = EasyEases::EaseType(value);
    EXPECT_NEAR(EasyEases::EaseValue(2, 12, 0, ease), 2, slack) << name;
    EXPECT_NEAR(EasyEases::EaseValue(2, 12, 1, ease), 12, slack) << name;
  }
}

TEST(EasyEases, HaveKnownValuesInBetween) {
  EXPECT_NEAR(EasyEases::spring(0, 1, .5f), 1.051f, .001f);
  EXPECT_EQ(EasyEases::linear(0, 10, 1.5f), 10) << "stops at the end";
  EXPECT_EQ(EasyEases::easeInQuad(0, 10, 1.5f), 22.5f) << "continues beyond the end";
  EXPECT_NEAR(EasyEases::easeOutBounce(0, 1, .5f), .765625f, 1e-6f);
  EXPECT_NEAR(EasyEases::easeOutElastic(0, 1, .15f), 1.3535534f, 1e-5f);
  EXPECT_NEAR(EasyEases::easeInOutBack(0, 1, .25f), -.0996818f, 1e-5f);
  EXPECT_EQ(EasyEases::EaseValue(0, 10, .5f, EasyEases::EaseType::punch), 5) << "linear, since it has no end";
}

TEST(EasyEases, AnglesTakeTheShorterWay) {
  EXPECT_EQ(EasyEases::clerp(350, 10, .5f), 360);
  EXPECT_EQ(EasyEases::clerp(10, 350, .5f), 0);
}
