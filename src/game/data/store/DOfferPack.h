#pragma once
#include <string>
#include "game/data/store/DPurchase.h"

// A special offer. Its text has the parts name|description.
class DOfferPack : public DPurchase {
 public:
  std::string carID;
  std::string carImage;
  std::string image;
  std::string extraImage;
  std::string character;
  int xValue = 0;  // "4x value"
};
