#pragma once
#include "data/Enums.h"
#include "engine/core/NotBuilt.h"

// The player's cases.
class UserCaseData {
 public:
  eCaseType GetNextSlotCaseType() const { return engine::NotBuilt("UserCaseData::GetNextSlotCaseType"); }
};
