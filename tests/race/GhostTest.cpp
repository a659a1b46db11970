#include <gtest/gtest.h>
#include "engine/storage/Files.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/replays/GhostsManager.h"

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

TEST(Ghost, HasUpgradesThatMatchItsPI) {
  DGhost ghost(7, "Kim", KovraEngine::Vehicles::VehicleDescriptor(Data_Cars::car().civic()), 524);
  EXPECT_FLOAT_EQ(ghost.GetUpgradeData()->TopSpeed, .1456875f);
  EXPECT_EQ(ghost.GetUpgradeData(), ghost.GetUpgradeData());
  EXPECT_EQ(ghost.CreateClipboardTabbedData(), "\t\t0\t524\t0\tKim\t7\t0\tcivic\tCar=civic\t0\t");
}

TEST(GhostsManager, StoresGhostsInAFile) {
  GhostsManager::Load();
  EXPECT_TRUE(GhostsManager::ghostList.empty());  // no archive yet
  const auto add = [](int64_t id, const char* name) {
    auto ghost = engine::MakeShared<DGhost>(id, name, KovraEngine::Vehicles::VehicleDescriptor("Car=civic"), 600);
    ghost->lapTime = 41.25f;
    GhostsManager::CreateNewGhost(ghost);
  };
  add(5'000'000'000, "Kim\n\"K\"");
  add(8, "Lee");
  const std::string kept = GhostsManager::ghostList[0]->ToString();
  GhostsManager::ghostList.clear();
  GhostsManager::Load();
  ASSERT_EQ(GhostsManager::ghostList.size(), 2u);
  EXPECT_EQ(GhostsManager::ghostList[0]->ToString(), kept);

  engine::Files::WriteAllText(GhostsManager::FilePath(), "no ghost");
  EXPECT_ANY_THROW(GhostsManager::Load());
  EXPECT_EQ(GhostsManager::ghostList.size(), 2u);
}
