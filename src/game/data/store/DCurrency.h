#pragma once
#include <string>
#include "game/data/store/DRewardable.h"

// A reward in a currency, such as cash.
class DCurrency : public DRewardable {
 public:
  int rarityScale = 0;  // amount from which the reward counts as Legendary
  eCurrencyType currencyType = eCurrencyType::Cash;

  std::string GetIcon(IconType type) const override;

  // ---- not called by the game yet
  // Returns a rarity in proportion to the amount. It isn't capped: amounts far above rarityScale exceed Legendary.
  eRarity GetRarityFromAmount(int amount) const;
  static eRarity GetRarityFromAmount(eCurrencyType currency, int amount);
};
