#pragma once
#include <string>
#include "game/data/store/DPurchase.h"

// A special offer. Its text has the parts name|description.
class DOfferPack : public DPurchase {
 public:
  std::string carID;      // the car in the offer of a series
  std::string character;  // id of the character who presents the offer
  int xValue = 0;         // how many times its price the offer is worth: "4x value"

  // File names of the pictures; "": none
  std::string image;       // background; in offers for versus leagues, which all have the same background, the cases
  std::string extraImage;  // in front of the background, usually the cases
  std::string carImage;
};
