#pragma once
#include <string>
#include "game/data/store/DCase.h"
#include "game/data/store/DPurchase.h"

// A case that the store sells for gold, or for money if it has a product.
class DStoreCase : public DPurchase {
 public:
  Row<DCase> storeCase;
  int goldCost = 0;
  std::string supportArticle;  // id of the help page about this case

  // ---- not used by the game yet: cases with prices in several currencies, of which the player sees one
  int cashCost = 0;
  int userGoldToShowGold = 0;  // balance from which the player sees the price in gold; 0: the case isn't sold for gold
  int userCashToShowCash = 0;  // the same for cash
  bool IsGoldValid() const { return userGoldToShowGold > 0; }  // true if the case has a price in gold
  bool IsCashValid() const { return userCashToShowCash > 0; }
  bool IsRealMoneyValid() const { return iap; }
  bool IsCaseValid() const { return IsGoldValid() || IsCashValid() || IsRealMoneyValid(); }

  // The first of these prices that applies is shown: gold, cash, money. A player who doesn't have the required balance sees the
  // next price; if there is none, the balance doesn't matter.
  bool ShowGold() const;
  bool ShowCash() const;
  bool ShowRealMoney() const { return IsRealMoneyValid(); }
  eCurrencyType CurrencyAsked() const;  // None: money
  std::string PriceBasedOnCurrencyAsked() const;
};
