#include <gmock/gmock.h>
#include <gtest/gtest.h>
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

}  // namespace

TEST(Rewards, SelectorsMatchARangeOfRarities) {
  Reward rewards[] = {Reward(R::Common), Reward(R::Uncommon), Reward(R::Rare), Reward(R::Epic), Reward(R::Legendary)};
  std::vector<Row<Reward>> all;
  for (Reward& reward : rewards) all.push_back(&reward);
  const struct {
    R selector;
    int first, last;
  } cases[] = {{R::UncommonOrLower, 0, 1}, {R::RareOrLower, 0, 2}, {R::EpicOrLower, 0, 3}, {R::UncommonOrHigher, 1, 4},
      {R::RareOrHigher, 2, 4}, {R::EpicOrHigher, 3, 4}, {R::Random, 0, 4}, {R::Adaptive, 0, 4}, {R::None, 0, 4}, {R::Common, 0, 0},
      {R::Legendary, 4, 4}};
  for (auto& c : cases)
    EXPECT_EQ(DRewardable::FindSubsetOfRarity(c.selector, all), std::vector(all.begin() + c.first, all.begin() + c.last + 1))
        << int(c.selector);
}

// The weights in the sheet, from common to legendary: 100, 50, 25, 12.5, 6.25.
TEST(Rewards, WeightedDrawsFollowTheWeights) {
  Reward rewards[] = {Reward(R::Common), Reward(R::Uncommon), Reward(R::Rare), Reward(R::Epic), Reward(R::Legendary)};
  std::vector<Row<Reward>> all;
  for (Reward& reward : rewards) all.push_back(&reward);
  std::map<R, int> drawn;
  engine::Random::Seed(1);
  constexpr int draws = 20000;
  for (int i = 0; i < draws; ++i) ++drawn[DRewardable::GetRandomWeightedFromCollection(all)->rarity];
  for (auto [rarity, weight] :
      {std::pair(R::Common, 100.), {R::Uncommon, 50.}, {R::Rare, 25.}, {R::Epic, 12.5}, {R::Legendary, 6.25}})
    EXPECT_NEAR(double(drawn[rarity]) / draws, weight / 193.75, .01) << int(rarity);

  EXPECT_EQ(DRewardable::GetRandomWeightedFromCollection(std::vector<Row<Reward>>()), nullptr);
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

TEST(Rewards, SheetsReferToThemByTypeAndId) {
  using Find = Row<DRewardable>;
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("currency", "Gold"), Find(Data_Common::CurrencyRewards().Gold()));
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("Car", "civic"), Find(Data_Cars::car().civic()));
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("Car", "no car"), nullptr);
  EXPECT_EQ(DRewardable::ParseAndValidateSheetsReward("", "civic"), nullptr);

  const Find any = DRewardable::FindRewardOfType(eRewardType::Car, "RareOrHigher");
  EXPECT_TRUE(any->IsGeneric);
  EXPECT_TRUE(dynamic_cast<DCar*>(any.Get()));
  EXPECT_EQ(any->id, "Generic_Common");
  EXPECT_EQ(any->rarity, R::RareOrHigher);
  EXPECT_EQ(DRewardable::FindRewardOfType(eRewardType::Powerup, "Epic")->id, "Generic_Epic");
}

TEST(Rewards, ListsDropInvalidEntriesAndMergeEqualOnes) {
  const std::vector<std::string> types(5, "Currency"), ids{"Gold", "Cash", "Gold", "no such", "Gold"};
  DRewardable::Rewards rewards;
  std::vector<int> amounts{5, 0, 7, 9, 1};
  DRewardable::ParseAndValidateSheetsRewards(types, ids, rewards, amounts);
  EXPECT_THAT(amounts, ElementsAre(5, 7, 1));
  amounts = {5, 3, 7, 9, 1};
  DRewardable::ParseAndValidateSheetsRewards(types, ids, rewards, amounts, {.5f, 0, .5f, 1, .25f});
  EXPECT_THAT(amounts, ElementsAre(12, 1));
  EXPECT_EQ(rewards.size(), 2u);
}

TEST(Rewards, EndingATimerCostsGoldByTheMinute) {  // a sixth of a gold piece per minute, at least 10
  constexpr int64_t hour = 36'000'000'000;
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
