#pragma once
#include <string>
#include "game/data/store/DPurchase.h"

// Any other item sold for money.
class DStoreGeneric : public DPurchase {
 public:
  std::string image;
  std::string character;
};
