#pragma once
#include "game/data/DData.h"

// The takedowns that count for a mission; empty fields impose no condition.
class DMissionTdCondition : public DData {
 public:
  std::string styleType, targetType;
  bool furyModeRequired = false;
};
