#include <gtest/gtest.h>
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/cars/DPowerup.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/upgrades/UpgradeData.h"

using Curve = DUpgradeData::eUpgradeCurve;
using KovraEngine::CarUpgradeData;

constexpr int aboveLastLevel = 100;  // counts as the last level
constexpr int belowFirstLevel = -3;

TEST(Upgrades, EveryPlayableCarHasItsOwnRow) {
  for (Row<DCar> car : Data_Cars::car()) {
    const bool hasRow = Data_Upgrades::UpgradeData().Item(car->id);
    EXPECT_TRUE(hasRow || !car->IsPlayable) << car->id << " lacks one in upgrades/UpgradeData";
  }
}

TEST(Upgrades, CurvesInterpolateBetweenMinimumAndMaximum) {
  EXPECT_FLOAT_EQ(DUpgradeData::EvaluateCurve(Curve::Linear, .5f, 10, 20), 15);
  EXPECT_FLOAT_EQ(DUpgradeData::EvaluateCurve(Curve::Exponential, .5f, 0, 1), .03125f);  // 2^-5: this curve doubles ten times
  // The curve that the sheets call quadratic is cubic, and ends just below the maximum.
  constexpr float linear = .568149f, square = -.001689132f, cube = .4297903f;
  EXPECT_FLOAT_EQ(DUpgradeData::EvaluateCurve(Curve::Quadratic, 1, 0, 1), linear + square + cube);
  EXPECT_FLOAT_EQ(DUpgradeData::EvaluateCurve(Curve::Quadratic, .5f, 0, 1), linear / 2 + square / 4 + cube / 8);
}

// The index is 325 + 500 speed + 500 acceleration + 150 handling + 350 boost speed, with the stats of upgrades/UpgradeData.tsv.
// Without upgrades, a civic has 325 + 500 · 0.1456875 + 500 · 0.173575 + 150 · 0.15 + 350 · 0.05 = 524.63.
TEST(Upgrades, PerformanceIndexGrowsWithTheLevel) {
  const struct {
    Row<DCar> car;
    int atLevel0;
    int atLevel1;
    int atLevel10;
    int atLastLevel;
  } cases[] = {
      {Data_Cars::car().civic(), 524, 534, 648, 865},
      {Data_Cars::car().escort(), 697, 714, 907, 1277},
      {Data_Cars::car().ctr3(), 965, 978, 1123, 1400},
      {Data_Cars::car().nemesis(), 1247, 1261, 1416, 1714},
  };
  for (auto& [car, atLevel0, atLevel1, atLevel10, atLastLevel] : cases) {
    SCOPED_TRACE(car->id);
    const auto upgrades = DUpgradeData::GetUpgradeData(car);
    EXPECT_EQ(upgrades->CalculatePI(0), atLevel0);
    EXPECT_EQ(upgrades->CalculatePIForNextLevel(0), atLevel1);
    EXPECT_EQ(upgrades->CalculatePI(10), atLevel10);
    EXPECT_EQ(upgrades->CalculatePI(upgrades->maxUpgradeLevel), atLastLevel);
  }
}

TEST(Upgrades, PerformanceIndexStaysWithinItsLimits) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto upgrades = DUpgradeData::GetUpgradeData(civic);
  const int lastLevel = upgrades->maxUpgradeLevel;
  const auto limits = DUpgradeData::GetPILimits({.car = civic});
  for (const int level : {0, belowFirstLevel}) EXPECT_EQ(float(upgrades->CalculatePI(level)), limits.min) << level;
  EXPECT_EQ(float(upgrades->CalculatePI(lastLevel)), limits.max);
  EXPECT_EQ(upgrades->CalculatePIForNextLevel(lastLevel), upgrades->CalculatePI(lastLevel)) << "there is no next level";
}

TEST(Upgrades, StatsRunFromTheSheetsMinimumToItsMaximum) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto row = Data_Upgrades::UpgradeData().civic();
  const CarUpgradeData first = CarUpgradeData::ForLevel(civic, 0);
  EXPECT_FLOAT_EQ(first.TopSpeed, row->speedMin);
  EXPECT_FLOAT_EQ(first.MaxTurnAngle, row->turnLimitMin);

  constexpr float curveEnd = .99625f;  // share of the way to the maximum; see CurvesInterpolateBetweenMinimumAndMaximum
  const CarUpgradeData best = CarUpgradeData::ForLevel(civic, aboveLastLevel);
  EXPECT_NEAR(best.TopSpeed, row->speedMin + (row->speedMax - row->speedMin) * curveEnd, 1e-5f);
  EXPECT_NEAR(best.BoostDuration, row->boostTimeMin + (row->boostTimeMax - row->boostTimeMin) * curveEnd, 1e-5f);
}

// The upgrades of ghosts aren't known, only their performance index. So their stats are interpolated: an index half-way between the
// car's lowest and highest one gives the stats of a half upgraded car.
TEST(Upgrades, StatsFollowFromThePerformanceIndex) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto row = Data_Upgrades::UpgradeData().civic();
  const auto [lowest, highest] = DUpgradeData::GetPILimits({.car = civic});
  const int middle = int(lowest + highest) / 2;
  const float normalised = (float(middle) - lowest) / (highest - lowest);
  const CarUpgradeData ghost = CarUpgradeData::ForPerformanceIndex(civic, middle);
  EXPECT_FLOAT_EQ(ghost.Armor, DUpgradeData::EvaluateCurve(Curve::Quadratic, normalised, row->armorMin, row->armorMax));
  EXPECT_FLOAT_EQ(ghost.TachoGreenSize(), row->GetTachoStat(TachoProperty::GreenZoneSize, normalised));
}

TEST(Upgrades, PowerupsRaiseTheirOwnStat) {
  CarUpgradeData car = CarUpgradeData::ForLevel(Data_Cars::car().civic(), 0);
  const CarUpgradeData before = car;
  DPowerup speed;
  speed.effect = DPowerup::eEffect::TopSpeedUp;
  speed.effectValue = .1f;
  car.ApplyPowerupBonus({&speed});
  EXPECT_FLOAT_EQ(car.TopSpeed, before.TopSpeed * 1.1f);
  EXPECT_FLOAT_EQ(car.MaxTurnAngle, before.MaxTurnAngle);
}

TEST(Upgrades, LevelsAreSentAsFractions) {
  DUpgradeData upgrades;
  for (int maxLevel = 1; maxLevel <= 60; ++maxLevel) {  // a server may change the maximum
    upgrades.maxUpgradeLevel = maxLevel;
    for (int level = 0; level <= maxLevel; ++level)
      EXPECT_EQ(upgrades.PercentToLevel(upgrades.LevelToPercent(level)), level) << maxLevel;
  }
}

// ---- costs

// The expected values are in upgrades/UpgradeCosts.tsv and UpgradeCards.tsv.
TEST(Upgrades, UpgradesCostWhatTheSheetsSay) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const Row<DCar> escort = Data_Cars::car().escort();
  EXPECT_EQ(DUpgradeData::GetUpgradeCost(civic, 1), 2000);
  EXPECT_EQ(DUpgradeData::GetUpgradeCost(civic, aboveLastLevel), 100000);
  EXPECT_EQ(DUpgradeData::GetUpgradeCost(escort, 0), 2 * 1500) << "the escort's costMultiplier is 2";
  EXPECT_EQ(DUpgradeData::GetUpgradeCost(civic, belowFirstLevel), 0);
  EXPECT_EQ(DUpgradeData::GetUpgradeCardsRequired(civic, 3), 30);
}

// The expected values are in upgrades/RepairTimes.tsv and RepairCosts.tsv.
TEST(Upgrades, RepairsCostWhatTheSheetsSay) {
  const Row<DCar> civic = Data_Cars::car().civic();
  EXPECT_EQ(DUpgradeData::GetRepairTime(civic, aboveLastLevel), 255);
  EXPECT_EQ(DUpgradeData::GertRepairCost(civic, 0), 200);
  EXPECT_EQ(DUpgradeData::GertRepairCost(nullptr, 0), 0);
}

TEST(Upgrades, PricesWithAMultiplierAreRounded) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto row = Data_Upgrades::UpgradeData().civic();
  // The normal price is 2000. With a multiplier above 1, the price is rounded to hundreds.
  for (auto [multiplier, cost] : {std::pair(1.26f, 2500), {1.2751f, 2600}, {.999f, 1998}}) {
    row->costMultiplier = multiplier;
    EXPECT_EQ(DUpgradeData::GetUpgradeCost(civic, 1), cost) << multiplier;
  }
}
