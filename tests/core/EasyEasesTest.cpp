#include <gtest/gtest.h>
#include "core/EasyEases.h"

using Norv::EasyEases;

TEST(EasyEases, RunFromStartToEnd) {
  for (int type = 0; type < 32; ++type) {
    const auto ease = EasyEases::EaseType(type);
    const float slack = engine::EnumNames<EasyEases::EaseType>::Of(ease).find("Expo") != std::string_view::npos ? .011f : 1e-4f;
    EXPECT_NEAR(EasyEases::EaseValue(2, 12, 0, ease), 2, slack) << type;
    EXPECT_NEAR(EasyEases::EaseValue(2, 12, 1, ease), 12, slack) << type;
  }
}

TEST(EasyEases, Values) {
  EXPECT_NEAR(EasyEases::spring(0, 1, .5f), 1.051f, .001f);
  EXPECT_EQ(EasyEases::linear(0, 10, 1.5f), 10);
  EXPECT_EQ(EasyEases::easeInQuad(0, 10, 1.5f), 22.5f);
  EXPECT_EQ(EasyEases::clerp(350, 10, .5f), 360);
  EXPECT_EQ(EasyEases::clerp(10, 350, .5f), 0);
  EXPECT_NEAR(EasyEases::easeOutBounce(0, 1, .5f), .765625f, 1e-6f);
  EXPECT_EQ(EasyEases::EaseValue(0, 10, .5f, EasyEases::EaseType::punch), 5);
  EXPECT_NEAR(EasyEases::easeInOutBack(0, 1, .5f), .5f, 1e-6f);
}
