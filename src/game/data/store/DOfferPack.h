#pragma once
#include "game/data/store/DPurchase.h"

// A special offer. Its text has the parts name|description.
class DOfferPack : public DPurchase {
 public:
  std::string carID, carImage, image, extraImage, character;
  int xValue = 0;  // "4x value"
};
