#pragma once
#include "data/DCopy.h"
#include "meta/store/DIAP.h"

// An entry of the game's store.
class DPurchase : public DCopy {
 public:
  Row<DIAP> iap;                                       // what it costs in money; none: something else
  bool onSale = false, bestValue = false;
};
