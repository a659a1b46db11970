#pragma once
#include "game/data/store/DPurchase.h"

// Gold sold for money.
class DGoldPack : public DPurchase {
 public:
  int gold = 0;
  bool isActive = false;  // offered if a player lacks the gold to continue a race
  int imageIndex = -1;    // unused

  static Row<DGoldPack> GetGoldPackByIAPID(Row<DIAP> diap);  // null if the product isn't a gold pack
};
