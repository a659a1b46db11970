// The driver of a recorded race, and the file that stores such drivers.
#include <gtest/gtest.h>
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/replays/GhostsManager.h"

using KovraEngine::Vehicles::VehicleDescriptor;

TEST(Ghost, HasTheDefaultLookOfItsCar) {
  DGhost ghost;
  ghost.carID = "civic";
  ghost.ValidateCarData();
  EXPECT_EQ(ghost.carData, Data_Cars::car().civic()->GetDefaultSerializedDescriptor());
  EXPECT_EQ(ghost.DCar(), Row<DCar>(Data_Cars::car().civic()));
}

TEST(Ghost, ChangesItsCarWithItsLook) {
  DGhost ghost(/*userID=*/7, /*userName=*/"Kim", VehicleDescriptor("Car=civic"), /*pi=*/800);
  ASSERT_EQ(ghost.DCar(), Row<DCar>(Data_Cars::car().civic()));
  ghost.carData = "Car=suv";
  ghost.ValidateCarData();
  EXPECT_EQ(ghost.DCar(), Row<DCar>(Data_Cars::car().suv()));
  EXPECT_EQ(ghost.VehicleDescriptor().CarData(), Row<DCar>(Data_Cars::car().suv()));
}

TEST(Ghost, GetsACarIfItsOwnIsUnknown) {
  DGhost ghost(7, "Kim", /*car=*/{}, 800);
  EXPECT_FALSE(ghost.carData.empty());
  EXPECT_TRUE(ghost.DCar()->IsPlayable);
}

TEST(Ghost, HasUpgradesThatMatchItsPI) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(civic);
  DGhost withoutUpgrades(7, "Kim", VehicleDescriptor(civic), upgrades->CalculatePI(0));
  DGhost fullyUpgraded(8, "Lee", VehicleDescriptor(civic), upgrades->CalculatePI(upgrades->maxUpgradeLevel));
  EXPECT_FLOAT_EQ(withoutUpgrades.GetUpgradeData()->TopSpeed, upgrades->speedMin);
  EXPECT_NEAR(fullyUpgraded.GetUpgradeData()->TopSpeed, upgrades->speedMax, .002f);  // the PI is a whole number
}

TEST(Ghost, CanBeCopiedIntoASpreadsheet) {
  const DGhost ghost(7, "Kim", VehicleDescriptor(Data_Cars::car().civic()), 524);
  // id and level (both empty), grid position, PI, lap time, name, user id, avatar id, car id, look of the car, crashes
  EXPECT_EQ(ghost.CreateClipboardTabbedData(), "\t\t0\t524\t0\tKim\t7\t0\tcivic\tCar=civic\t0\t");
}

static void AddGhost(int64_t userID, const char* name) {
  const auto ghost = engine::MakeShared<DGhost>(userID, name, VehicleDescriptor("Car=civic"), 600);
  ghost->lapTime = 41.25f;
  GhostsManager::CreateNewGhost(ghost);
}

TEST(GhostsManager, HasNoGhostsWithoutAFile) {
  GhostsManager::Load();
  EXPECT_TRUE(GhostsManager::ghostList.empty());
}

TEST(GhostsManager, StoresGhostsInAFile) {
  AddGhost(5'000'000'000, "Kim\n\"K\"");  // an id beyond 32 bits, and characters that the file has to escape
  AddGhost(8, "Lee");
  const std::string stored = GhostsManager::ghostList[0]->ToString();
  GhostsManager::ghostList.clear();
  GhostsManager::Load();
  ASSERT_EQ(GhostsManager::ghostList.size(), 2u);
  EXPECT_EQ(GhostsManager::ghostList[0]->ToString(), stored);
}

TEST(GhostsManager, KeepsItsGhostsIfTheFileIsDamaged) {
  AddGhost(8, "Lee");
  engine::Files::WriteAllText(GhostsManager::FilePath(), "no ghost");
  EXPECT_ANY_THROW(GhostsManager::Load());
  EXPECT_EQ(GhostsManager::ghostList.size(), 1u);
}
