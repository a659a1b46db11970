// The file in which developers store recorded drivers.
#include <gtest/gtest.h>
#include "engine/storage/Files.h"
#include "game/race/replays/GhostsManager.h"

static void StoreGhost(int64_t userID, const char* name) {
  const auto ghost = engine::MakeShared<DGhost>(userID, name, DGhost::Descriptor("Car=civic"), /*pi=*/600);
  ghost->lapTime = 41.25f;
  GhostsManager::CreateNewGhost(ghost);
}

TEST(GhostsManager, HasNoGhostsWithoutAFile) {
  GhostsManager::Load();
  EXPECT_TRUE(GhostsManager::ghostList.empty());
}

TEST(GhostsManager, StoresGhostsInAFile) {
  StoreGhost(5'000'000'000, "Kim\n\"K\"");  // an id beyond 32 bits, and characters that the file has to escape
  StoreGhost(8, "Lee");
  const std::string stored = GhostsManager::ghostList[0]->ToString();
  GhostsManager::ghostList.clear();
  GhostsManager::Load();
  ASSERT_EQ(GhostsManager::ghostList.size(), 2u);
  EXPECT_EQ(GhostsManager::ghostList[0]->ToString(), stored);
}

TEST(GhostsManager, KeepsItsGhostsIfTheFileIsDamaged) {
  StoreGhost(8, "Lee");
  engine::Files::WriteAllText(GhostsManager::FilePath(), "no ghost");
  EXPECT_ANY_THROW(GhostsManager::Load());
  EXPECT_EQ(GhostsManager::ghostList.size(), 1u);
}
