#pragma once
#include "data/store/DRewardable.h"

// A currency, as a reward.
class DCurrency : public DRewardable {
 public:
  int rarityScale = 0;
  eCurrencyType currencyType = eCurrencyType::Cash;
};
