#include <gtest/gtest.h>
#include "core/extensions/ColorExtensions.h"
using namespace engine;
using namespace Norv::Extensions;

TEST(Colors, FromHexadecimalDigits) {
  EXPECT_EQ(ToHex24Bit({1, .5f, 0}), "FF7F00");
  EXPECT_EQ(HexToColor("ff7f00"), (Color{1, 127 / 255.f, 0}));
  EXPECT_THROW(HexToColor("#ff7f00"), std::invalid_argument);
}

TEST(Colors, FromHueAndTemperature) {
  EXPECT_EQ(HsbToColor(1 / 3.f, 1, 1), (Color{0, 1, 0}));
  EXPECT_EQ(HsbToColor(1.5f, 1, 1), (Color{0, 0, 0})) << "hues end at 1";
  EXPECT_EQ(GetColorTemperature(2), Color::Hex(0xEE1C25)) << "as hot as 1";
}
