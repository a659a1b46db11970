/*
 * Decides which one of a case's prices the player sees, from the prices it has and the player's
 * balances. CurrencyAsked tries gold, then cash, and leaves the rest to real money.
 */
#include "game/data/store/DStoreCase.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "toolkit/widgets/StringHelpers.h"

// ---- not called by the game yet

bool DStoreCase::ShowGold() const {
  // With a threshold of 100 and a balance of 50, gold is shown only if neither cash nor money
  // could follow. So a case with at least one price always shows one.
  const bool hasNextPrice = IsCashValid() || IsRealMoneyValid();
  return IsGoldValid() && (Storage::User().Gold() >= userGoldToShowGold || !hasNextPrice);
}
bool DStoreCase::ShowCash() const {
  const bool hasNextPrice = IsRealMoneyValid();
  return IsCashValid() && (Storage::User().Cash() >= userCashToShowCash || !hasNextPrice);
}

eCurrencyType DStoreCase::CurrencyAsked() const {
  if (ShowGold()) return eCurrencyType::Gold;
  return ShowCash() ? eCurrencyType::Cash : eCurrencyType::None;
}

std::string DStoreCase::PriceBasedOnCurrencyAsked() const {
  switch (CurrencyAsked()) {
    case eCurrencyType::Gold: return StringHelpers::FormatValueCommas(float(goldCost));
    case eCurrencyType::Cash: return StringHelpers::FormatValueCommas(float(cashCost));
    default: return IsRealMoneyValid() ? PriceString() : "ERROR";  // the sheet gives the case no price
  }
}
