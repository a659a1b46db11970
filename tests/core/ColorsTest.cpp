/*
 * Checks colors against hexadecimal text, hue and temperature, including input at or beyond the
 * limits.
 */
#include <gtest/gtest.h>
#include "core/extensions/ColorExtensions.h"
using namespace engine;
using namespace Norv::Extensions;

TEST(Colors, AreWrittenAsHexadecimalDigits) { EXPECT_EQ(ToHex24Bit({1, .5f, 0}), "FF7F00") << "127.5 is rounded down to 7F"; }

TEST(Colors, AreReadFromHexadecimalDigits) {
  // The green part is 127 / 255 and not .5, since a byte can't hold 127.5.
  EXPECT_EQ(HexToColor("ff7f00"), (Color{1, 0x7F / 255.f, 0}));
  EXPECT_THROW(HexToColor("#ff7f00"), std::invalid_argument);
}

TEST(Colors, HueIsAShareOfTheColorCircle) {
  const Color green{0, 1, 0}, black{0, 0, 0};
  // A third of the circle is 120 of 360 degrees, which is pure green.
  EXPECT_EQ(HsbToColor(1 / 3.f, /*saturation=*/1, /*brightness=*/1), green);
  EXPECT_EQ(HsbToColor(1.5f, /*saturation=*/1, /*brightness=*/1), black) << "there is no hue above 1";
}

TEST(Colors, TheHighestTemperatureIsRed) {
  const Color red = Color::Hex(0xEE1C25);
  EXPECT_EQ(GetColorTemperature(1), red);
  EXPECT_EQ(GetColorTemperature(2), red) << "1 is the limit";
}
