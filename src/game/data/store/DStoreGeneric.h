#pragma once
#include <string>
#include "game/data/store/DPurchase.h"

// An item sold for money that is neither gold, a case nor an offer, such as the removal of adverts.
class DStoreGeneric : public DPurchase {
 public:
  std::string image;      // unused
  std::string character;  // unused
};
