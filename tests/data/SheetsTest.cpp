#include <gtest/gtest.h>
#include "game/data/sheets/cars/PartTypes.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/tyre.h"

TEST(Sheets, RowsAreFoundBySlotIdAndAccessor) {
  auto& types = Data_Cars::PartTypes();
  ASSERT_EQ(types.Length(), 10);
  EXPECT_EQ(types.Item("Rim"), types.Item(7));
  EXPECT_EQ(types.Rim(), types.Item(7));
  EXPECT_EQ(types.Wing()->de, "Spoiler");
  EXPECT_FALSE(types.Item("rim"));
  EXPECT_THROW(types.Item(10), std::out_of_range);
  EXPECT_EQ(Data_Cars::tyre().tyre03()->partType, DPart::ePartType::Tyre);
  EXPECT_EQ(Data_Cars::Settings().Globals()->paidBodykitCosts, (std::vector{10, 20, 30, 30, 30}));
}
