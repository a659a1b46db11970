#pragma once
#include <string>
#include "game/data/store/DRewardable.h"

// A reward in a currency, such as cash.
class DCurrency : public DRewardable {
 public:
  eCurrencyType currencyType = eCurrencyType::Cash;
  std::string GetIcon(IconType type) const override;

  // ---- not used by the game yet: the rarity of an amount
  int rarityScale = 0;  // amount that counts as Legendary; smaller amounts have a proportionally lower rarity
  // Amounts far above rarityScale give values beyond Legendary.
  eRarity GetRarityFromAmount(int amount) const;
  static eRarity GetRarityFromAmount(eCurrencyType currency, int amount);  // None for a currency without a row
};
