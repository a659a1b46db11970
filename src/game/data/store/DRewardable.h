#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/RandomNorv.h"
#include "engine/core/Color.h"
#include "game/data/DCopy.h"
#include "game/data/Enums.h"

namespace engine {
class Image;
}

// Anything that the player can receive: a car, a part, a power-up, an amount of a currency.
//   DRewardable.cpp          look, random choice, currencies
//   DRewardableParsing.cpp   finding rewards by the names used in sheets, which the game doesn't do yet
class DRewardable : public DCopy {
 public:
  eRewardType rewardType = eRewardType::None;
  eRarity rarity = eRarity::None;
  bool IsGeneric = false;        // represents any reward of its type and rarity
  std::string ToString() const;  // for the log

  // ---- look
  ENUM_IN_CLASS(IconType, Small, Large, AltBlack)
  virtual std::string GetIcon(IconType type) const;  // name of a sprite
  engine::Color GetRarityColor() const { return GetRarityColor(rarity); }
  std::string GetRarityName() const { return GetNameOfRarity(rarity); }
  static engine::Color GetRarityColor(eRarity rarity);
  static std::string GetNameOfRarity(eRarity rarity);

  // ---- random choice, from a sheet or a list; null if there is nothing to choose from. `rarity` can also be a value that selects
  // several rarities, such as RareOrHigher.
  virtual float GetWeightFromRarity() const;  // how likely the reward is, compared to others
  static Row<DRewardable> FindRandomRewardableOfRarity(eRewardType type, eRarity rarity);
  template <class T> static Row<T> FindRandomRewardableOfRarity(eRarity rarity, const std::vector<Row<T>>& collection) {
    return GetRandomWeightedFromCollection(FindSubsetOfRarity(rarity, collection));
  }
  template <class T> static std::vector<Row<T>> FindSubsetOfRarity(eRarity rarity, std::vector<Row<T>> collection) {
    std::erase_if(collection, [&](Row<T> reward) { return !IsOfRarity(reward->rarity, rarity); });
    return collection;
  }
  template <class T> static Row<T> GetRandomWeightedFromCollection(const std::vector<Row<T>>& collection) {
    std::vector<float> weights;
    for (Row<T> reward : collection) weights.push_back(reward->GetWeightFromRarity());
    return collection.empty() ? nullptr : collection[RandomNorv::ChooseByWeight(weights)];
  }

  // ---- currencies
  static Row<DRewardable> GetRewardForCurrency(eCurrencyType currency);  // null if the currency can't be a reward
  static int CalculateRushCost(int64_t ticksRemaining);                  // gold for ending a timer immediately

  // ---- not called by the game yet
  // Despite its name, shows the icon in the image at once: sprites need not be loaded.
  void GetIconAsync(engine::Ref<engine::Image> imageToPlaceIn, IconType type) const;

  // id: of the reward, or the name of a rarity for a generic reward.
  static Row<DRewardable> FindRewardOfType(eRewardType type, const std::string& id);
  static Row<DRewardable> CreateGeneric(eRewardType type, eRarity rarity);

  static Row<DRewardable> ParseAndValidateSheetsReward(const std::string& rewardType, const std::string& rewardID);
  using Rewards = std::vector<Row<DRewardable>>;
  // Finds the rewards, then validates them as the next function does.
  static void ParseAndValidateSheetsRewards(const std::vector<std::string>& rewardTypes, const std::vector<std::string>& rewardIDs,
      Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& rewardChances = {});
  // Removes empty and impossible rewards. If chances are given, merges equal rewards with equal chances.
  static void ParseAndValidateSheetsRewards(
      Rewards& rewards, std::vector<int>& amounts, const std::vector<float>& rewardChances = {});

 private:
  // The other values of eRarity select several rarities.
  static bool IsSingleRarity(eRarity rarity) { return rarity >= eRarity::Common && rarity <= eRarity::Legendary; }
  static bool IsOfRarity(eRarity rarity, eRarity selector);
};
