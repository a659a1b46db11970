/*
 * Counts achievements up, unlocks them, and forces their values down, by name through
 * DAchievements or on a row of the data sheet. Progress lives in Storage under "ach_" and the
 * name.
 */
#include "game/data/sheets/common/Achievements.h"
#include "game/profile/Storage.h"
#include "game/services/DAchievements.h"
#include "tests/World.h"

TEST(Achievements, CountUpToTheirGoal) {
  DAchievements::Increment("takedown10", 4);
  EXPECT_FALSE(DAchievements::IsUnlocked("takedown10"));
  EXPECT_EQ(Storage::Get("ach_takedown10", 0), 4);
  // Two steps more than the goal of 10: the stored count has to stop there.
  for (int i = 0; i < 12; ++i) DAchievements::Increment("crash10", 1);
  EXPECT_TRUE(DAchievements::IsUnlocked("crash10"));
  EXPECT_EQ(Storage::Get("ach_crash10", 0), 10) << "the count continues after the goal";
}

TEST(Achievements, CanBeUnlockedAtOnce) {
  DAchievements::Unlock("crash1");
  EXPECT_TRUE(DAchievements::IsUnlocked("crash1"));
  DAchievements::Unlock("unknown");  // unknown achievements are ignored
}

TEST(Achievements, CountDifferentItemsOrTheSameItem) {
  using Condition = DAchievements::UniqueItemAchievementCondition;
  const Row<DAchievements> races = Data_Common::Achievements().campaignLA10();
  // Four additions, but only two different names, so the value is 2.
  for (const char* race : {"a", "b", "a", "a"}) races->AddUniqueItem(race, Condition::UseCountOfItems);
  EXPECT_EQ(races->CurrentValue(), 2);
  // Now counts how often this one item was added: three times above and once here.
  races->AddUniqueItem("a", Condition::UseValueOfSingleItem);
  EXPECT_EQ(races->CurrentValue(), 4) << "the value isn't how often a was added";
}

TEST(Achievements, OnlyFallIfForced) {
  const Row<DAchievements> races = Data_Common::Achievements().campaignLA10();
  races->SetAchievementValue(4);
  // A lower value is ignored unless the caller forces it.
  races->SetAchievementValue(3);
  EXPECT_EQ(races->CurrentValue(), 4) << "the count has fallen";
  races->SetAchievementValue(3, {.changeEvenIfExistingValueGreater = true});
  EXPECT_EQ(races->CurrentValue(), 3) << "the value can be forced down";
}
