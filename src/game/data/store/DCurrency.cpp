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

eRarity DCurrency::GetRarityFromAmount(int amount) const {
  const float fraction = std::abs(float(amount)) / float(rarityScale);
  return eRarity(int(fraction * float(eRarity::Legendary)));  // can exceed Legendary: see the header
}
// The sheet's rows are in the order of eCurrencyType.
eRarity DCurrency::GetRarityFromAmount(eCurrencyType currency, int amount) {
  if (int(currency) < 0 || int(currency) >= Data_Common::CurrencyRewards().Length()) return eRarity::None;
  return Data_Common::CurrencyRewards().Item(int(currency))->GetRarityFromAmount(amount);
}
