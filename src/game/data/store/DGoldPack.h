#pragma once
#include "game/data/store/DPurchase.h"

// Gold sold for money.
class DGoldPack : public DPurchase {
 public:
  int gold = 0;
  bool isActive = false;
  int imageIndex = -1;  // unused

  static Row<DGoldPack> GetGoldPackByIAPID(Row<DIAP> diap);
};
