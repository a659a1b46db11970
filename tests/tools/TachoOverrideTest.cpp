#include "game/data/sheets/cars/car.h"
#include "tests/World.h"
#include "tools/tester/TachoOverride.h"

using namespace engine;
using KovraEngine::TachoOverride;

// The dial goes from 1 to 9.
TEST(TachoOverride, ConvertsValuesToFractionsOfTheDial) {
  TachoOverride dial;
  dial.greenStart = {5, 5};  // at level 1 and at level 10
  dial.greenSize = {2, 2};
  dial.redLeftSize = {1, 1};
  dial.redRightSize = {4, 4};
  EXPECT_EQ(dial.TachoGreenStart(), .5f);
  EXPECT_EQ(dial.TachoGreenSize(), .25f);
  EXPECT_EQ(dial.TachoRedLeftSize(), .125f);
  EXPECT_EQ(dial.TachoRedRightSize(), .5f);
}

TEST(TachoOverride, InterpolatesTheValuesOfACarByLevel) {
  TachoOverride dial;
  const Row<DUpgradeData> car = DUpgradeData::GetUpgradeData(Data_Cars::car().Item("gtx"));
  dial.TakeValuesFrom(*car);
  EXPECT_NEAR(dial.TachoGreenStart(), car->tachoGreenStartMin, 1e-5f);
  dial.level = 12;  // counts as 10, the highest level
  EXPECT_NEAR(dial.TachoGreenStart(), car->tachoGreenStartMax, 1e-5f);
  EXPECT_NEAR(dial.TachoGreenSize(), car->tachoGreenSizeMax, 1e-5f);
}
