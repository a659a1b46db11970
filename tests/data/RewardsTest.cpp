#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/core/Clock.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/upgrades/Powerups.h"

using R = eRarity;
using testing::ElementsAre;

namespace {

struct Reward : DRewardable {
  explicit Reward(R of) { rarity = of; }
};

// One reward of each rarity, from common to legendary.
struct RewardsOfEachRarity : testing::Test {
  Reward rewards[5] = {Reward(R::Common), Reward(R::Uncommon), Reward(R::Rare), Reward(R::Epic), Reward(R::Legendary)};
  std::vector<Row<Reward>> all;
  RewardsOfEachRarity() {
    for (Reward& reward : rewards) all.push_back(&reward);
  }
};

}  // namespace

TEST_F(RewardsOfEachRarity, SelectorsMatchARangeOfRarities) {
  const struct {
    R selector;
    R first;
    R last;
  } cases[] = {
      {R::UncommonOrLower, R::Common, R::Uncommon},
      {R::RareOrLower, R::Common, R::Rare},
      {R::EpicOrLower, R::Common, R::Epic},
      {R::UncommonOrHigher, R::Uncommon, R::Legendary},
      {R::RareOrHigher, R::Rare, R::Legendary},
      {R::EpicOrHigher, R::Epic, R::Legendary},
      // These three rarities don't restrict the choice.
      {R::Random, R::Common, R::Legendary},
      {R::Adaptive, R::Common, R::Legendary},
      {R::None, R::Common, R::Legendary},
      {R::Common, R::Common, R::Common},
      {R::Legendary, R::Legendary, R::Legendary},
  };
  for (const auto& [selector, first, last] : cases) {
    const std::vector expected(all.begin() + int(first), all.begin() + int(last) + 1);
    EXPECT_EQ(DRewardable::FindSubsetOfRarity(selector, all), expected) << engine::EnumNames<R>::Of(selector);
  }
}

TEST_F(RewardsOfEachRarity, WeightedDrawsFollowTheWeightsOfTheSheet) {
  std::map<R, int> drawn;
  engine::Random::Seed(1);
  constexpr int draws = 20000;
  for (int i = 0; i < draws; ++i) ++drawn[DRewardable::GetRandomWeightedFromCollection(all)->rarity];
  for (auto [rarity, weight] :
      {std::pair(R::Common, 100.), {R::Uncommon, 50.}, {R::Rare, 25.}, {R::Epic, 12.5}, {R::Legendary, 6.25}})
    EXPECT_NEAR(double(drawn[rarity]) / draws, weight / (100 + 50 + 25 + 12.5 + 6.25), .01) << int(rarity);
}

TEST(Rewards, NothingIsDrawnFromAnEmptyList) {
  EXPECT_EQ(DRewardable::GetRandomWeightedFromCollection(std::vector<Row<Reward>>()), nullptr);
}

TEST(Rewards, DrawsWithoutWeightsReturnAnyReward) {
  Reward weightless(R::None);
  EXPECT_EQ(DRewardable::GetRandomWeightedFromCollection(std::vector<Row<Reward>>{&weightless, &weightless}), &weightless);
}

TEST(Rewards, RandomRewardsHaveTheRequestedTypeAndRarity) {
  for (int i = 0; i < 20; ++i) {
    EXPECT_EQ(DRewardable::FindRandomRewardableOfRarity(eRewardType::Car, R::Epic)->rarity, R::Epic);
    const auto unlock =
        dynamic_cast<DCustomiseUnlock*>(DRewardable::FindRandomRewardableOfRarity(eRewardType::CustomisationPart, R::Rare).Get());
    ASSERT_TRUE(unlock);
    EXPECT_TRUE(DPart::IsPartValidForCar(unlock->car, unlock->part)) << unlock->id;
    EXPECT_EQ(unlock->part->rarity, R::Rare);
  }
  EXPECT_EQ(DRewardable::FindRandomRewardableOfRarity(eRewardType::Currency, R::Common), nullptr);
}

TEST(Rewards, SheetsNameRewardsByTypeAndId) {
  using Expected = Row<DRewardable>;
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("currency", "Gold"), Expected(Data_Common::CurrencyRewards().Gold()));
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("Car", "civic"), Expected(Data_Cars::car().civic()));
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("Car", "no car"), nullptr);
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("", "civic"), nullptr);
}

// Sheets can specify a rarity instead of the id of a certain reward. The game then uses a placeholder, whose id selects its
// picture.
TEST(Rewards, ARarityStandsForAnyRewardOfItsType) {
  const Row<DRewardable> epicPowerup = DRewardable::FindRewardOfType(eRewardType::Powerup, "Epic");
  EXPECT_TRUE(epicPowerup->IsGeneric);
  EXPECT_EQ(epicPowerup->id, "Generic_Epic");

  const Row<DRewardable> car = DRewardable::FindRewardOfType(eRewardType::Car, "RareOrHigher");
  EXPECT_TRUE(dynamic_cast<DCar*>(car.Get()));
  EXPECT_EQ(car->rarity, R::RareOrHigher);
  EXPECT_EQ(car->id, "Generic_Common") << "a range of rarities has no picture of its own";
}

TEST(Rewards, ListsDropInvalidEntries) {
  const std::vector<std::string> types(4, "Currency"), ids{"Gold", "Cash", "Gold", "no such"};
  std::vector<int> amounts{5, 0, 7, 9};
  DRewardable::Rewards rewards;
  DRewardable::ParseAndValidateSheetsRewards(types, ids, rewards, amounts);
  EXPECT_THAT(amounts, ElementsAre(5, 7));
  EXPECT_EQ(rewards.size(), 2u);
}

TEST(Rewards, ListsWithChancesMergeEqualRewardsOfEqualChance) {
  const std::vector<std::string> types(4, "Currency"), ids{"Gold", "Cash", "Gold", "Gold"};
  const std::vector<float> chances{.5f, 0, .5f, .25f};
  std::vector<int> amounts{5, 3, 7, 1};
  DRewardable::Rewards rewards;
  DRewardable::ParseAndValidateSheetsRewards(types, ids, rewards, amounts, chances);
  EXPECT_THAT(amounts, ElementsAre(5 + 7, 1));
  EXPECT_EQ(rewards.size(), 2u);
}

TEST(Rewards, EndingATimerCostsGoldByTheMinute) {  // a sixth of a gold piece per minute, at least 10
  constexpr int64_t hour = 3600 * engine::Clock::TicksPerSecond;
  EXPECT_EQ(DRewardable::CalculateRushCost(1), 10);
  EXPECT_EQ(DRewardable::CalculateRushCost(hour), 10);
  EXPECT_EQ(DRewardable::CalculateRushCost(8 * hour), 80);
}

TEST(Rewards, PowerupsAddUp) {
  DPowerup speed, more, armour;
  speed.effectValue = .1f;
  more.effectValue = .05f;
  armour.effectValue = .2f;
  armour.effect = DPowerup::eEffect::ArmorUp;
  EXPECT_FLOAT_EQ(DPowerup::GetEffectTotal(DPowerup::eEffect::TopSpeedUp, {&speed, &more, nullptr, &armour}), 1.15f);
  EXPECT_FLOAT_EQ(DPowerup::GetEffectTotal(DPowerup::eEffect::GoldBoost, {&speed}), 1);
}
