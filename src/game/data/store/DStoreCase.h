#pragma once
#include <string>
#include "game/data/store/DCase.h"
#include "game/data/store/DPurchase.h"

// A case sold for gold, cash or money.
class DStoreCase : public DPurchase {
 public:
  Row<DCase> storeCase;
  int goldCost = 0;            // price in gold, if userGoldToShowGold is set
  int cashCost = 0;            // price in cash, if userCashToShowCash is set
  int userGoldToShowGold = 0;  // minimum balance of gold at which the price in gold is offered; 0: not sold for gold
  int userCashToShowCash = 0;  // the same for cash
  std::string supportArticle;  // id of the help page about this case

  // ---- not called by the game yet: the currency in which the price is shown
  bool IsGoldValid() const { return userGoldToShowGold > 0; }  // true if it can be bought for gold
  bool IsCashValid() const { return userCashToShowCash > 0; }
  bool IsRealMoneyValid() const { return iap; }
  // The price is in gold if the player has at least userGoldToShowGold, or if there is no other price. Otherwise, it is in cash by
  // the same rule, or else in real money.
  bool ShowGold() const;
  bool ShowCash() const;
  eCurrencyType CurrencyAsked() const;  // None: money
  std::string PriceBasedOnCurrencyAsked() const;
  bool ShowRealMoney() const { return IsRealMoneyValid(); }
  bool IsCaseValid() const { return IsGoldValid() || IsCashValid() || IsRealMoneyValid(); }
};
