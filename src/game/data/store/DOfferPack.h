#pragma once
#include <string>
#include "game/data/store/DPurchase.h"

// A special offer. Its text has the parts name|description. Pictures are file names.
class DOfferPack : public DPurchase {
 public:
  std::string carID;       // car in the offer of a series
  std::string carImage;    // picture of this car
  std::string image;       // background; in offers of the versus mode, the cases
  std::string extraImage;  // the cases, or another picture in front of the background
  std::string character;   // id of the character who presents the offer
  int xValue = 0;          // how many times its price the offer is worth: "4x value"
};
