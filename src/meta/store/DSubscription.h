#pragma once
#include "data/store/DPurchase.h"

// Gold every day for a time.
class DSubscription : public DPurchase {
 public:
  int daysAvailable = 0, dailyGold = 0;
};
