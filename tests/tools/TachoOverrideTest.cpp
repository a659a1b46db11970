#include "game/data/sheets/cars/car.h"
#include "tests/World.h"
#include "tools/tester/TachoOverride.h"

using namespace engine;
using KovraEngine::TachoOverride;

// The dial's scale goes from 1 to 9, so it is 8 units long.
TEST(TachoOverride, ConvertsValuesToFractionsOfTheDial) {
  TachoOverride dial;
  dial.greenStart = {.min = 5, .max = 5};
  dial.greenSize = {.min = 2, .max = 2};
  dial.redLeftSize = {.min = 1, .max = 1};
  dial.redRightSize = {.min = 4, .max = 4};
  EXPECT_EQ(dial.TachoGreenStart(), 4.f / 8);  // 5 is 4 units from the start of the dial
  EXPECT_EQ(dial.TachoGreenSize(), 2.f / 8);
  EXPECT_EQ(dial.TachoRedLeftSize(), 1.f / 8);
  EXPECT_EQ(dial.TachoRedRightSize(), 4.f / 8);
}

TEST(TachoOverride, InterpolatesTheValuesOfACarByLevel) {
  constexpr float tolerance = 1e-5f;
  const Row<DUpgradeData> car = DUpgradeData::GetUpgradeData(Data_Cars::car().Item("gtx"));
  TachoOverride dial;
  dial.TakeValuesFrom(*car);
  dial.level = TachoOverride::MinLevel;
  EXPECT_NEAR(dial.TachoGreenStart(), car->tachoGreenStartMin, tolerance);
  EXPECT_NEAR(dial.TachoGreenSize(), car->tachoGreenSizeMin, tolerance);
  dial.level = TachoOverride::MaxLevel + 2;  // counts as the highest level
  EXPECT_NEAR(dial.TachoGreenStart(), car->tachoGreenStartMax, tolerance);
  EXPECT_NEAR(dial.TachoGreenSize(), car->tachoGreenSizeMax, tolerance);
}
