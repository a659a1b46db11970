#include "game/data/sheets/cars/car.h"
#include "tests/World.h"
#include "tools/tester/TachoOverride.h"

using namespace engine;
using KovraEngine::TachoOverride;

TEST(TachoOverride, InterpolatesValuesByLevel) {
  TachoOverride dial;
  EXPECT_EQ((std::array{dial.TachoGreenStart(), dial.TachoGreenSize(), dial.TachoRedLeftSize(), dial.TachoRedRightSize()}),
      (std::array{.5f, .25f, .1875f, .0625f}));
  const Row<DUpgradeData> car = DUpgradeData::GetUpgradeData(Data_Cars::car().Item("gtx"));
  dial.TakeValuesFrom(*car);
  EXPECT_NEAR(dial.TachoGreenStart(), car->tachoGreenStartMin, 1e-5f);
  dial.level = 12;  // counts as 10, the highest level
  EXPECT_NEAR(dial.TachoGreenStart(), car->tachoGreenStartMax, 1e-5f);
  EXPECT_NEAR(dial.TachoGreenSize(), car->tachoGreenSizeMax, 1e-5f);
}
