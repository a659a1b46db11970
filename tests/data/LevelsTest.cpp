#include <gtest/gtest.h>
#include "game/data/player/UnlockCriteriaHelper.h"
#include "game/data/sheets/common/Levels.h"

TEST(Levels, PointsDetermineTheLevel) {  // in the sheet, further levels begin at 200, 1000, 2000 … points
  constexpr int manyPoints = 1 << 30;
  const auto& levels = Data_Common::Levels();
  const int last = levels.Length();
  const struct {
    int points, level;
  } cases[] = {{-5, 1}, {0, 1}, {199, 1}, {200, 2}, {999, 2}, {1000, 3}, {levels.Item(last - 2)->totalToNextLevel, last},
      {manyPoints, last}};
  for (auto& c : cases) EXPECT_EQ(DUserLevel::GetLevelFromRawPoints(c.points), c.level) << c.points;

  const Row<DUserLevel> second = DUserLevel::GetLevelData(2);
  EXPECT_EQ(second->DeltaToNextLevel(), 800);
  EXPECT_FLOAT_EQ(second->GetNormalisedProgress(600), .5f);
  EXPECT_FLOAT_EQ(second->GetNormalisedProgress(0), 0);
  EXPECT_EQ(second->GetPointsFromNormalised(.5f), 600);
  EXPECT_EQ(DUserLevel::GetLevelFromPoints(second, /*since the beginning of level 2*/ 800), 3);
  EXPECT_EQ(DUserLevel::GetLevelData(-5)->level, 1);
  EXPECT_EQ(DUserLevel::GetLevelData(1000)->level, last);
  EXPECT_TRUE(DUserLevel::IsMaxLevel(last));
  EXPECT_FALSE(DUserLevel::IsMaxLevel(last - 1));
}

// For the meaning of the values, see UnlockCriteriaHelper.h.
TEST(UnlockCriteria, CompareValuesWithTheirThresholds) {
  using C = eUnlockCriteria;
  const struct {
    C criteria;
    const char *needed1, *needed2;
    engine::Value value1, value2;
    bool met;
  } cases[] = {
      {C::NULL_, "", "", {}, {}, true},
      {C::Ladder, "cup", "3", "cup", 4, true},  // needs more than 3 races
      {C::Ladder, "cup", "3", "cup", 3, false},
      {C::Ladder, "cup", "3", "league", 4, false},
      {C::UserLevel, "5", "", 5, {}, true},
      {C::UserLevel, "5", "", 4, {}, false},
      {C::Currency, "Gold", "500", int(eCurrencyType::Gold), 500, true},
      {C::Currency, "Gold", "500", int(eCurrencyType::Gold), 499, false},
      {C::Currency, "Gold", "500", int(eCurrencyType::Cash), 900, false},
      {C::CarPI, "", "800", "civic", 800, true},
      {C::CarPI, "escort", "", "civic", 900, false},
      {C::CarTier, "2", "", 3, {}, true},
      // The game can't check these criteria, so nothing meets them.
      {C::SpecialEvent, "", "", {}, {}, false},
      {C::Collection, "", "", {}, {}, false},
  };
  for (auto& c : cases)
    EXPECT_EQ(UnlockCriteriaHelper::IsUnlockCriteriaMet(c.criteria, c.needed1, c.needed2, c.value1, c.value2), c.met)
        << engine::EnumNames<C>::Of(c.criteria) << " " << c.needed1 << " " << c.needed2;
  EXPECT_TRUE(UnlockCriteriaHelper::IsUnlockCriteriaMet({"", "no such rule"}, {}, {})) << "an unknown rule must not lock anything";
  EXPECT_FALSE(UnlockCriteriaHelper::IsUnlockCriteriaMet({"", "Collection"}, {"a"}, {}));
}
