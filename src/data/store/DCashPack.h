/*
 * Plain data that pairs a price in gold with the cash it buys.
 */
#pragma once
#include "data/DCopy.h"

// Cash for gold.
class DCashPack : public DCopy {
 public:
  int goldCost = 0, cash = 0;
  bool onSale = false, bestValue = false;
};
