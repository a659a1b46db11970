#include "game/data/store/DStoreCase.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "toolkit/widgets/StringHelpers.h"

bool DStoreCase::ShowGold() const {
  const bool isOnlyPrice = !IsCashValid() && !IsRealMoneyValid();
  return IsGoldValid() && (Storage::User().Gold() >= userGoldToShowGold || isOnlyPrice);
}
bool DStoreCase::ShowCash() const { return IsCashValid() && (Storage::User().Cash() >= userCashToShowCash || !IsRealMoneyValid()); }

eCurrencyType DStoreCase::CurrencyAsked() const {
  if (ShowGold()) return eCurrencyType::Gold;
  return ShowCash() ? eCurrencyType::Cash : eCurrencyType::None;
}

std::string DStoreCase::PriceBasedOnCurrencyAsked() const {
  switch (CurrencyAsked()) {
    case eCurrencyType::Gold: return StringHelpers::FormatValueCommas(float(goldCost));
    case eCurrencyType::Cash: return StringHelpers::FormatValueCommas(float(cashCost));
    default: return IsRealMoneyValid() ? PriceString() : "ERROR";  // the case has no price: a mistake in the sheet
  }
}
