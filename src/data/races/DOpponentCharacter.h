#pragma once
#include "data/DCopy.h"

// Who a rival is.
class DOpponentCharacter : public DCopy {
 public:
  std::string avatarImage;
  std::string carVisuals;                              // the car with its parts: "Car=suv;Paint=..."
  std::string takedownHUDIcon;
  std::string countryCode;
};
