#pragma once
#include "data/Enums.h"
#include "engine/core/NotBuilt.h"

// What the player has of each currency and card.
class UserInventoryData {
 public:
  int GetCurrencyAmount(eCurrencyType) const { return engine::NotBuilt("UserInventoryData::GetCurrencyAmount"); }
};
