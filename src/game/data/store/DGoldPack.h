#pragma once
#include "game/data/store/DPurchase.h"

// An amount of gold that players buy with real money.
class DGoldPack : public DPurchase {
 public:
  int gold = 0;
  bool isActive = false;  // sold at the moment
  int imageIndex = -1;    // unused

  static Row<DGoldPack> GetGoldPackByIAPID(Row<DIAP> product);  // null if the product isn't a gold pack
};
