/*
 * Checks how points turn into player levels and how unlock criteria judge what a player has. The
 * level tests go through the static lookups of DUserLevel, then ask the returned row about the
 * distance to its neighbour. The criteria tests pass needed and actual values to
 * UnlockCriteriaHelper and expect a plain yes or no. The expected levels are those of the real
 * sheet, so editing its thresholds means editing the numbers here.
 */
#include <gtest/gtest.h>
#include "game/data/player/UnlockCriteriaHelper.h"
#include "game/data/sheets/common/Levels.h"

// ---- levels of the player

TEST(Levels, PointsDetermineTheLevel) {
  // The pairs sit on both sides of a threshold: 199 is still level 1 and 200 is level 2, so
  // reaching the total is enough. Negative points count as level 1.
  const struct {
    int points;
    int level;
  } cases[] = {{-5, 1}, {0, 1}, {199, 1}, {200, 2}, {999, 2}, {1000, 3}};  // see common/Levels.tsv
  for (const auto& [points, level] : cases) EXPECT_EQ(DUserLevel::GetLevelFromRawPoints(points), level) << points;
}

TEST(Levels, PointsBeyondTheLastLevelKeepIt) {
  // Levels are numbered from 1 without gaps, so the number of rows is also the last level. Taking
  // it from the sheet keeps this test valid when levels are added.
  const int lastLevel = Data_Common::Levels().Length();
  const int pointsOfLastLevel = DUserLevel::GetLevelData(lastLevel)->TotalToReachLevel();
  EXPECT_EQ(DUserLevel::GetLevelFromRawPoints(pointsOfLastLevel), lastLevel);
  EXPECT_EQ(DUserLevel::GetLevelFromRawPoints(1'000'000'000), lastLevel);
  EXPECT_TRUE(DUserLevel::IsMaxLevel(lastLevel));
  EXPECT_FALSE(DUserLevel::IsMaxLevel(lastLevel - 1));
}

TEST(Levels, MissingLevelsAreReplacedByTheNearest) {
  EXPECT_EQ(DUserLevel::GetLevelData(-5)->level, 1);
  EXPECT_EQ(DUserLevel::GetLevelData(1000)->level, Data_Common::Levels().Length());
}

TEST(Levels, ProgressIsMeasuredWithinALevel) {
  // Progress takes total points: (600 - 200) / 800 = 0.5, and 0 points give 0 rather than a
  // negative share. GetPointsFromNormalised goes back to the total: 200 + 0.5 * 800 = 600.
  // GetLevelFromPoints instead counts from the level's start, so 800 means 1000 in total, which is
  // level 3.
  const Row<DUserLevel> second = DUserLevel::GetLevelData(2);  // from 200 to 1000 points
  EXPECT_EQ(second->DeltaToNextLevel(), 800);
  EXPECT_FLOAT_EQ(second->GetNormalisedProgress(600), .5f);
  EXPECT_FLOAT_EQ(second->GetNormalisedProgress(0), 0);
  EXPECT_EQ(second->GetPointsFromNormalised(.5f), 600);
  EXPECT_EQ(DUserLevel::GetLevelFromPoints(second, /*since the beginning of level 2*/ 800), 3);
}

// ---- criteria to unlock something. For the meaning of the values, see UnlockCriteriaHelper.h.

TEST(UnlockCriteria, CompareValuesWithTheirThresholds) {
  using Criterion = eUnlockCriteria;
  // Needed values are texts, as in a sheet cell, while actual ones are typed. Ladder compares
  // strictly, the others accept equality. An empty needed text sets no demand: CarPI with "" and
  // "800" accepts any car from 800.
  const struct {
    Criterion criterion;
    struct {
      const char* first;
      const char* second;
    } needed;
    struct {
      engine::Value first;
      engine::Value second;
    } actual;
    bool isMet;
  } cases[] = {
      {Criterion::Ladder, {"cup", "3"}, {"cup", 4}, true},  // needs more than 3 races
      {Criterion::Ladder, {"cup", "3"}, {"cup", 3}, false},
      {Criterion::Ladder, {"cup", "3"}, {"league", 4}, false},
      {Criterion::UserLevel, {"5", ""}, {5, {}}, true},
      {Criterion::UserLevel, {"5", ""}, {4, {}}, false},
      {Criterion::Currency, {"Gold", "500"}, {int(eCurrencyType::Gold), 500}, true},
      {Criterion::Currency, {"Gold", "500"}, {int(eCurrencyType::Gold), 499}, false},
      {Criterion::Currency, {"Gold", "500"}, {int(eCurrencyType::Cash), 900}, false},
      {Criterion::CarPI, {"", "800"}, {"civic", 800}, true},
      {Criterion::CarPI, {"escort", ""}, {"civic", 900}, false},
      {Criterion::CarTier, {"2", ""}, {3, {}}, true},
  };
  for (const auto& [criterion, needed, actual, isMet] : cases)
    EXPECT_EQ(UnlockCriteriaHelper::IsUnlockCriteriaMet(criterion, needed.first, needed.second, actual.first, actual.second), isMet)
        << engine::EnumNames<Criterion>::Of(criterion) << " " << needed.first << " " << needed.second;
}

TEST(UnlockCriteria, AreMetIfThereAreNone) {
  EXPECT_TRUE(UnlockCriteriaHelper::IsUnlockCriteriaMet(eUnlockCriteria::NULL_, "", "", {}, {}));
  // This overload takes the criterion as the second text in the braces. A name that matches no
  // criterion counts as met, unlike "Collection" in the next test.
  EXPECT_TRUE(UnlockCriteriaHelper::IsUnlockCriteriaMet({"", "no such rule"}, {}, {})) << "an unknown rule must not lock anything";
}

TEST(UnlockCriteria, AreNeverMetIfTheGameCannotCheckThem) {
  for (const eUnlockCriteria criterion : {eUnlockCriteria::SpecialEvent, eUnlockCriteria::Collection})
    EXPECT_FALSE(UnlockCriteriaHelper::IsUnlockCriteriaMet(criterion, "", "", {}, {}));
  EXPECT_FALSE(UnlockCriteriaHelper::IsUnlockCriteriaMet({"", "Collection"}, {"a"}, {}));
}
