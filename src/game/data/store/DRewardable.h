#pragma once
#include "engine/core/Colour.h"
#include "game/data/DCopy.h"
#include "game/data/Enums.h"

namespace engine {
class Image;
}

// Whatever the player can be given: a car, a part, a power-up, an amount of a currency.
class DRewardable : public DCopy {
 public:
  ENUM_IN_CLASS(IconType, Small, Large, AltBlack)

  eRewardType rewardType = eRewardType::None;
  eRarity rarity = eRarity::None;
  bool IsGeneric = false;  // stands for any reward of its type and rarity

  virtual std::string GetIcon(IconType type) const;                                   // a sprite
  void GetIconAsync(engine::Ref<engine::Image> imageToPlaceIn, IconType type) const;  // at once: sprites are painted, not loaded
  virtual float GetWeightFromRarity() const;                                          // its share in a random choice
  std::string ToString() const;                                                       // for the log

  engine::Colour GetRarityColor() const { return GetRarityColor(rarity); }
  std::string GetRarityName() const { return GetNameOfRarity(rarity); }
  static engine::Colour GetRarityColor(eRarity rarity);
  static std::string GetNameOfRarity(eRarity rarity);

  // ---- rewards by the names that sheets and server use. An id that is the name of a rarity gives a generic reward.
  using Rewards = std::vector<Row<DRewardable>>;
  static Row<DRewardable> FindRewardOfType(eRewardType type, const std::string& id);
  static Row<DRewardable> CreateGeneric(eRewardType type, eRarity rarity);
  static Row<DRewardable> GetRewardForCurrency(eCurrencyType currency);
  static Row<DRewardable> ParseAndValidateSheetsReward(const std::string& rewardType, const std::string& rewardID);
  static void ParseAndValidateSheetsRewards(const std::vector<std::string>& rewardTypes, const std::vector<std::string>& rewardIDs,
      Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& rewardChances = {});
  // Drops what is nothing or can't come. With chances, equal rewards of equal chance become one.
  static void ParseAndValidateSheetsRewards(
      Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& rewardChances = {});

  // ---- choosing at random; none from nothing
  static Row<DRewardable> FindRandomRewardableOfRarity(eRewardType type, eRarity rarity);
  template <class T> static Row<T> FindRandomRewardableOfRarity(eRarity rarity, const std::vector<Row<T>>& collection) {
    return GetRandomWeightedFromCollection(FindSubsetOfRarity(rarity, collection));
  }
  // The selectors below None take several rarities, or all.
  template <class T> static std::vector<Row<T>> FindSubsetOfRarity(eRarity rarity, std::vector<Row<T>> collection) {
    std::erase_if(collection, [&](Row<T> reward) { return !IsOfRarity(reward->rarity, rarity); });
    return collection;
  }
  template <class T> static Row<T> GetRandomWeightedFromCollection(const std::vector<Row<T>>& collection) {
    std::vector<float> weights;
    for (Row<T> reward : collection) weights.push_back(reward->GetWeightFromRarity());
    return collection.empty() ? nullptr : collection[ChooseByWeight(weights)];
  }

  static int CalculateRushCost(int64_t ticksRemaining);  // gold that ends a timer now

 private:
  static size_t ChooseByWeight(const std::vector<float>& weights);
  static bool IsOfRarity(eRarity rarity, eRarity selector);
};
