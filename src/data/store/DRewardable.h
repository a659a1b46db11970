#pragma once
#include "data/DCopy.h"
#include "data/Enums.h"

// Whatever the player can be given: a car, a part, a power-up, an amount of a currency.
class DRewardable : public DCopy {
 public:
  eRewardType rewardType = eRewardType::None;
  eRarity rarity = eRarity::None;
};
