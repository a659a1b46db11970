#pragma once
#include "data/DData.h"
#include "data/store/DCase.h"

// What the three free gifts of a day hold; each slot has one of these.
class DFreeGift : public DData {
 public:
  eCurrencyType currency1 = eCurrencyType::None, currency2 = eCurrencyType::None, currency3 = eCurrencyType::None;
  eRarity upgradeCard1 = eRarity::None, upgradeCard2 = eRarity::None, upgradeCard3 = eRarity::None;
  Row<DCase> case1, case2, case3;
  int amount1 = 0, amount2 = 0, amount3 = 0;
};
