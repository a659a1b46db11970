#pragma once
#include "game/data/store/DCase.h"
#include "game/data/store/DPurchase.h"

// A case for gold, cash or money.
class DStoreCase : public DPurchase {
 public:
  Row<DCase> storeCase;
  int goldCost = 0, cashCost = 0;
  int userGoldToShowGold = 0, userCashToShowCash = 0;  // what the player must have to be offered that price
  std::string supportArticle;                          // of the customer support

  bool IsGoldValid() const { return userGoldToShowGold > 0; }
  bool IsCashValid() const { return userCashToShowCash > 0; }
  bool IsRealMoneyValid() const { return iap; }
  bool ShowRealMoney() const { return IsRealMoneyValid(); }
  bool IsCaseValid() const { return IsGoldValid() || IsCashValid() || IsRealMoneyValid(); }

  // Asked for: gold if the player has enough or can't pay otherwise, else cash likewise, else money.
  bool ShowGold() const;
  bool ShowCash() const;
  eCurrencyType CurrencyAsked() const;  // None: money
  std::string PriceBasedOnCurrencyAsked() const;
};
