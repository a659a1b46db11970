#pragma once
#include "data/store/DCase.h"
#include "data/store/DPurchase.h"

// A case for gold, cash or money.
class DStoreCase : public DPurchase {
 public:
  Row<DCase> storeCase;
  int goldCost = 0, cashCost = 0;
  int userGoldToShowGold = 0, userCashToShowCash = 0;  // what the player must have to be offered that price
  std::string supportArticle;                          // of the customer support
};
