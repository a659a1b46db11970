/*
 * Checks how rewards are selected by rarity, drawn at random, looked up by the names in sheets and
 * converted to gold or effect totals. The tests of rarity ranges and weights use small rewards
 * made here, while those that look up or draw by type use rows of the compiled sheets. Random
 * results are checked either by counting many draws after a fixed seed or by repeating a draw
 * twenty times and testing each result.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/core/Clock.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/upgrades/Powerups.h"

using testing::ElementsAre;

// ---- rarities

namespace {

struct RewardOfRarity : DRewardable {
  explicit RewardOfRarity(eRarity of) { rarity = of; }
};

// The list refers to the five members of the same fixture, in ascending order of rarity. Expected
// subsets are written in that order too, because the comparison of lists depends on it: a
// selection has to keep the order of its input.
struct RewardsOfEachRarity : testing::Test {
  RewardOfRarity common{eRarity::Common};
  RewardOfRarity uncommon{eRarity::Uncommon};
  RewardOfRarity rare{eRarity::Rare};
  RewardOfRarity epic{eRarity::Epic};
  RewardOfRarity legendary{eRarity::Legendary};
  const DRewardable::Rewards all{&common, &uncommon, &rare, &epic, &legendary};
};

}  // namespace

TEST_F(RewardsOfEachRarity, AreSelectedByARangeOfRarities) {
  const std::pair<eRarity, DRewardable::Rewards> cases[] = {
      {eRarity::Common, {&common}},
      {eRarity::Legendary, {&legendary}},
      {eRarity::UncommonOrLower, {&common, &uncommon}},
      {eRarity::RareOrLower, {&common, &uncommon, &rare}},
      {eRarity::EpicOrLower, {&common, &uncommon, &rare, &epic}},
      {eRarity::UncommonOrHigher, {&uncommon, &rare, &epic, &legendary}},
      {eRarity::RareOrHigher, {&rare, &epic, &legendary}},
      {eRarity::EpicOrHigher, {&epic, &legendary}},
      // These three values don't restrict the choice.
      {eRarity::Random, all},
      {eRarity::Adaptive, all},
      {eRarity::None, all},
  };
  for (const auto& [selector, selected] : cases)
    EXPECT_EQ(DRewardable::FindSubsetOfRarity(selector, all), selected) << engine::EnumNames<eRarity>::Of(selector);
}

TEST_F(RewardsOfEachRarity, AreDrawnByTheWeightsOfTheSheet) {
  const std::pair<eRarity, double> weights[] = {
      {eRarity::Common, 100},
      {eRarity::Uncommon, 50},
      {eRarity::Rare, 25},
      {eRarity::Epic, 12.5},
      {eRarity::Legendary, 6.25},
  };
  // The weights add up to 193.75, so common rewards should make up 100 / 193.75 = 51.6 % of the
  // draws and legendary ones 6.25 / 193.75 = 3.2 %.
  double totalWeight = 0;
  for (auto& [rarity, weight] : weights) totalWeight += weight;

  constexpr int draws = 20000;
  constexpr double maxError = .01;  // how far the share of a rarity may be from the expected one, after so many draws
  // A fixed seed makes the result repeatable. The allowed error is less than three standard
  // deviations for common rewards, so with changing seeds the test would fail now and then.
  engine::Random::Seed(1);
  std::map<eRarity, int> drawn;
  for (int i = 0; i < draws; ++i) ++drawn[DRewardable::GetRandomWeightedFromCollection(all)->rarity];
  // The index operator adds a count of 0 for a rarity that was never drawn, so that case is
  // reported as a wrong share.
  for (auto& [rarity, weight] : weights) EXPECT_NEAR(double(drawn[rarity]) / draws, weight / totalWeight, maxError) << int(rarity);
}

// ---- random choice

TEST(Rewards, NothingIsDrawnFromAnEmptyList) {
  EXPECT_EQ(DRewardable::GetRandomWeightedFromCollection(DRewardable::Rewards()), nullptr);
}

TEST(Rewards, DrawsWithoutWeightsReturnAnyReward) {
  RewardOfRarity weightless(eRarity::None);
  // The same reward is listed twice, so the expected result is the same whichever entry is chosen.
  EXPECT_EQ(DRewardable::GetRandomWeightedFromCollection(DRewardable::Rewards{&weightless, &weightless}), &weightless);
}

TEST(Rewards, RandomCarsHaveTheRequestedRarity) {
  for (int draw = 0; draw < 20; ++draw)
    EXPECT_EQ(DRewardable::FindRandomRewardableOfRarity(eRewardType::Car, eRarity::Epic)->rarity, eRarity::Epic);
}

TEST(Rewards, RandomPartsHaveTheRequestedRarityAndFitTheirCar) {
  for (int draw = 0; draw < 20; ++draw) {
    const Row<DRewardable> reward = DRewardable::FindRandomRewardableOfRarity(eRewardType::CustomisationPart, eRarity::Rare);
    // A drawn part comes as an unlock that pairs the part with a car. The cast gives null for
    // other kinds of rewards, and the assertion then ends the test before the pointer is used. The
    // requested rarity is that of the part.
    const auto* unlock = dynamic_cast<DCustomiseUnlock*>(reward.Get());
    ASSERT_TRUE(unlock);
    EXPECT_EQ(unlock->part->rarity, eRarity::Rare);
    EXPECT_TRUE(DPart::IsPartValidForCar(unlock->car, unlock->part)) << unlock->id;
  }
}

TEST(Rewards, CurrenciesAreNeverDrawn) {
  EXPECT_EQ(DRewardable::FindRandomRewardableOfRarity(eRewardType::Currency, eRarity::Common), nullptr);
}

// ---- rewards by the names used in sheets

TEST(Rewards, SheetsNameRewardsByTypeAndId) {
  using Expected = Row<DRewardable>;
  // The type is found in lower case here and capitalised in the lists below. Both sides are
  // compared as rows of the base type, since the sheets have different row types.
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("currency", "Gold"), Expected(Data_Common::CurrencyRewards().Gold()));
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("Car", "civic"), Expected(Data_Cars::car().civic()));
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("Car", "no car"), nullptr);
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("", "civic"), nullptr);
}

// Sheets can specify a rarity instead of the id of a certain reward. The game then uses a placeholder. The placeholder's id selects
// the picture.
TEST(Rewards, ARarityStandsForAnyRewardOfItsType) {
  const Row<DRewardable> epicPowerup = DRewardable::FindRewardOfType(eRewardType::Powerup, "Epic");
  EXPECT_TRUE(epicPowerup->IsGeneric);
  EXPECT_EQ(epicPowerup->id, "Generic_Epic");

  // The placeholder keeps the whole range as its rarity, while its id falls back to a single
  // rarity.
  const Row<DRewardable> car = DRewardable::FindRewardOfType(eRewardType::Car, "RareOrHigher");
  EXPECT_TRUE(dynamic_cast<DCar*>(car.Get()));
  EXPECT_EQ(car->rarity, eRarity::RareOrHigher);
  EXPECT_EQ(car->id, "Generic_Common") << "a range of rarities has no picture of its own";
}

TEST(Rewards, ListsDropInvalidEntries) {
  const std::vector<std::string> types(4, "Currency");
  const std::vector<std::string> ids{"Gold", "Cash", "Gold", "no such"};
  std::vector<int> amounts{5, 0, 7, 9};
  DRewardable::Rewards rewards;
  // Cash is dropped for its amount of 0 and "no such" for its unknown id. The amounts are
  // shortened in place, so that 5 and 7 line up with the two remaining rewards. Without chances,
  // the two entries for gold stay separate.
  DRewardable::ParseAndValidateSheetsRewards(types, ids, rewards, amounts);
  EXPECT_THAT(amounts, ElementsAre(5, 7));
  EXPECT_EQ(rewards.size(), 2u);
}

TEST(Rewards, ListsWithChancesMergeEqualRewardsOfEqualChance) {
  const std::vector<std::string> types(4, "Currency");
  const std::vector<std::string> ids{"Gold", "Cash", "Gold", "Gold"};
  const std::vector<float> chances{.5f, 0, .5f, .25f};
  std::vector<int> amounts{5, 3, 7, 1};
  DRewardable::Rewards rewards;
  // Cash is dropped for its chance of 0. The first and third entries share gold and a chance of
  // .5, so their amounts merge into 12. The last entry is gold as well, but its chance of .25
  // keeps it apart.
  DRewardable::ParseAndValidateSheetsRewards(types, ids, rewards, amounts, chances);
  EXPECT_THAT(amounts, ElementsAre(5 + 7, 1));
  EXPECT_EQ(rewards.size(), 2u);
}

// ---- gold and power-ups

TEST(Rewards, EndingATimerCostsGoldByTheMinute) {
  constexpr int64_t hour = 3600 * engine::Clock::TicksPerSecond;
  EXPECT_EQ(DRewardable::CalculateRushCost(8 * hour), 8 * 60 / 6) << "a piece of gold should pay for six minutes";
  // An hour is worth 60 / 6 = 10 pieces, exactly the minimum, while a single tick has to be raised
  // to it.
  for (const int64_t time : {int64_t(1), hour}) EXPECT_EQ(DRewardable::CalculateRushCost(time), /*minimum price*/ 10) << time;
}

TEST(Rewards, PowerupsOfTheSameEffectAddUp) {
  DPowerup speed;
  speed.effectValue = .1f;
  DPowerup moreSpeed;
  moreSpeed.effectValue = .05f;
  DPowerup armour;
  armour.effect = DPowerup::eEffect::ArmorUp;
  armour.effectValue = .2f;
  // The total is a multiplier that starts at 1: 1 + .1 + .05 = 1.15. The null entry is skipped and
  // the armour has another effect. The two speed power-ups count because TopSpeedUp is the default
  // effect.
  EXPECT_FLOAT_EQ(DPowerup::GetEffectTotal(DPowerup::eEffect::TopSpeedUp, {&speed, &moreSpeed, nullptr, &armour}), 1.15f);
  EXPECT_FLOAT_EQ(DPowerup::GetEffectTotal(DPowerup::eEffect::GoldBoost, {&speed}), 1) << "there is none with this effect";
}
