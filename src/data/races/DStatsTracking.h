#pragma once
#include "data/DCopy.h"

// Something that is counted while racing: how it is shown, and the cash it is worth.
class DStatsTracking : public DCopy {
 public:
  float minDisplayValue = 0, maxValue = 0, conversionToCash = 0;
  float lifeTime = 0;                                  // s that the HUD shows it
  float boostRefillMultiplier = 0;
  std::string unit, prefix;
  int decimalPlaces = 2;
  bool showInResults = true, instantDisplay = false;
};
