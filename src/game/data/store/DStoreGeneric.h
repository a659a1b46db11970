#pragma once
#include "game/data/store/DPurchase.h"

// Anything else for money.
class DStoreGeneric : public DPurchase {
 public:
  std::string image, character;
};
