#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "game/data/DCopy.h"
#include "game/data/Enums.h"

namespace engine {
class Image;
}

// Anything that the player can receive: a car, a part, a power-up, an amount of a currency.
class DRewardable : public DCopy {
 public:
  ENUM_IN_CLASS(IconType, Small, Large, AltBlack)

  eRewardType rewardType = eRewardType::None;
  eRarity rarity = eRarity::None;
  bool IsGeneric = false;  // represents any reward of its type and rarity

  virtual std::string GetIcon(IconType type) const;  // name of a sprite
  // Despite its name, shows the icon in the image at once: sprites need not be loaded.
  void GetIconAsync(engine::Ref<engine::Image> imageToPlaceIn, IconType type) const;
  virtual float GetWeightFromRarity() const;  // weight in random choices
  std::string ToString() const;               // for the log

  engine::Color GetRarityColor() const { return GetRarityColor(rarity); }
  std::string GetRarityName() const { return GetNameOfRarity(rarity); }
  static engine::Color GetRarityColor(eRarity rarity);
  static std::string GetNameOfRarity(eRarity rarity);

  static Row<DRewardable> GetRewardForCurrency(eCurrencyType currency);

  // ---- random choice, from a sheet or a list; null if there is nothing to choose from
  static Row<DRewardable> FindRandomRewardableOfRarity(eRewardType type, eRarity rarity);
  template <class T> static Row<T> FindRandomRewardableOfRarity(eRarity rarity, const std::vector<Row<T>>& collection) {
    return GetRandomWeightedFromCollection(FindSubsetOfRarity(rarity, collection));
  }
  // Values below None select several rarities, or all.
  template <class T> static std::vector<Row<T>> FindSubsetOfRarity(eRarity rarity, std::vector<Row<T>> collection) {
    std::erase_if(collection, [&](Row<T> reward) { return !IsOfRarity(reward->rarity, rarity); });
    return collection;
  }
  template <class T> static Row<T> GetRandomWeightedFromCollection(const std::vector<Row<T>>& collection) {
    std::vector<float> weights;
    for (Row<T> reward : collection) weights.push_back(reward->GetWeightFromRarity());
    return collection.empty() ? nullptr : collection[ChooseByWeight(weights)];
  }

  static int CalculateRushCost(int64_t ticksRemaining);  // gold for ending a timer immediately

  // ---- not called by the game yet: rewards by the names used in sheets
  using Rewards = std::vector<Row<DRewardable>>;
  // id: of the reward, or the name of a rarity for a generic reward.
  static Row<DRewardable> FindRewardOfType(eRewardType type, const std::string& id);
  static Row<DRewardable> CreateGeneric(eRewardType type, eRarity rarity);
  static Row<DRewardable> ParseAndValidateSheetsReward(const std::string& rewardType, const std::string& rewardID);
  // Finds the rewards, then validates them as the next function does.
  static void ParseAndValidateSheetsRewards(const std::vector<std::string>& rewardTypes, const std::vector<std::string>& rewardIDs,
      Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& rewardChances = {});
  // Removes empty and impossible rewards. If chances are given, merges equal rewards with equal chances.
  static void ParseAndValidateSheetsRewards(
      Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& rewardChances = {});

 private:
  static size_t ChooseByWeight(const std::vector<float>& weights);
  static bool IsOfRarity(eRarity rarity, eRarity selector);
};
