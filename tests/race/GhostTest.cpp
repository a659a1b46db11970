// The driver of a recorded race, and the driver's car.
#include <gtest/gtest.h>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/replays/DGhost.h"

using KovraEngine::Vehicles::VehicleDescriptor;

static DGhost MakeKim(const VehicleDescriptor& car, int pi = 600) { return DGhost(/*userID=*/7, /*userName=*/"Kim", car, pi); }

TEST(Ghost, HasTheDefaultLookOfItsCar) {
  DGhost ghost;
  ghost.carID = "civic";
  ghost.ValidateCarData();
  EXPECT_EQ(ghost.carData, Data_Cars::car().civic()->GetDefaultSerializedDescriptor());
  EXPECT_EQ(ghost.DCar(), Row<DCar>(Data_Cars::car().civic()));
}

TEST(Ghost, ChangesItsCarWithItsLook) {
  DGhost ghost = MakeKim(VehicleDescriptor("Car=civic"));
  ASSERT_EQ(ghost.DCar(), Row<DCar>(Data_Cars::car().civic()));
  ghost.carData = "Car=suv";
  ghost.ValidateCarData();
  EXPECT_EQ(ghost.DCar(), Row<DCar>(Data_Cars::car().suv()));
  EXPECT_EQ(ghost.VehicleDescriptor().CarData(), Row<DCar>(Data_Cars::car().suv()));
}

TEST(Ghost, GetsACarIfItsOwnIsUnknown) {
  DGhost ghost = MakeKim(/*car=*/{});
  EXPECT_FALSE(ghost.carData.empty());
  EXPECT_TRUE(ghost.DCar()->IsPlayable);
}

TEST(Ghost, HasUpgradesThatMatchItsPI) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(civic);
  DGhost withoutUpgrades = MakeKim(VehicleDescriptor(civic), upgrades->CalculatePI(0));
  DGhost fullyUpgraded = MakeKim(VehicleDescriptor(civic), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
  EXPECT_FLOAT_EQ(withoutUpgrades.GetUpgradeData()->TopSpeed, upgrades->speedMin);
  EXPECT_NEAR(fullyUpgraded.GetUpgradeData()->TopSpeed, upgrades->speedMax, .002f);  // the PI is a whole number
}

TEST(Ghost, CanBeCopiedIntoASpreadsheet) {
  const DGhost ghost = MakeKim(VehicleDescriptor(Data_Cars::car().civic()), /*pi=*/524);
  // id and level (both empty), grid position, PI, lap time, name, user id, avatar id, car id, look of the car, crashes
  EXPECT_EQ(ghost.CreateClipboardTabbedData(), "\t\t0\t524\t0\tKim\t7\t0\tcivic\tCar=civic\t0\t");
}
