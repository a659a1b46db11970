/*
 * Names a currency's icon after its type, and rates an amount as a rarity in proportion to
 * rarityScale.
 */
#include "engine/core/Text.h"
#include "game/data/sheets/common/CurrencyRewards.h"

std::string DCurrency::GetIcon(IconType type) const {
  const std::string name = "icon/" + engine::ToLower(engine::EnumNames<eCurrencyType>::Of(currencyType));
  switch (type) {
    case IconType::Large: return name + "-large";
    case IconType::AltBlack: return name + "-black";
    default: return name;
  }
}

// ---- not called by the game yet

eRarity DCurrency::GetRarityFromAmount(int amount) const {
  // With a rarityScale of 1000, a price of -500 gives 0.5: half the number of Legendary, rounded
  // down.
  const float fraction = std::abs(float(amount)) / float(rarityScale);  // prices are negative amounts
  return eRarity(int(fraction * float(eRarity::Legendary)));
}
eRarity DCurrency::GetRarityFromAmount(eCurrencyType currency, int amount) {
  const auto* reward = dynamic_cast<DCurrency*>(GetRewardForCurrency(currency).Get());
  return reward ? reward->GetRarityFromAmount(amount) : eRarity::None;
}
