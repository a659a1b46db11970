#include <gtest/gtest.h>
#include "data/sheets/cars/car.h"
#include "race/replays/DGhost.h"

TEST(Ghost, AlwaysHasACar) {
  DGhost known;
  known.carID = "civic";
  known.ValidateCarData();
  EXPECT_EQ(known.carData, Data_Cars::car().civic()->GetDefaultSerializedDescriptor());
  EXPECT_EQ(known.DCar(), Row<DCar>(Data_Cars::car().civic()));

  DGhost unknown(7, "Kim", {}, 800);
  EXPECT_FALSE(unknown.carData.empty());
  EXPECT_TRUE(unknown.DCar()->IsPlayable);
  EXPECT_EQ(unknown.userName, "Kim");
}

TEST(Ghost, DrivesByItsIndex) {
  DGhost ghost(7, "Kim", KovraEngine::Vehicles::VehicleDescriptor(Data_Cars::car().civic()), 524);
  EXPECT_FLOAT_EQ(ghost.GetUpgradeData()->TopSpeed, .1456875f);
  EXPECT_EQ(ghost.GetUpgradeData(), ghost.GetUpgradeData());
  EXPECT_EQ(ghost.CreateClipboardTabbedData(), "\t\t0\t524\t0\tKim\t7\t0\tcivic\tCar=civic\t0\t");
}
