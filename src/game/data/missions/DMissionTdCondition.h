#pragma once
#include <string>
#include "game/data/DData.h"

// The takedowns that count for a mission; empty fields impose no condition.
class DMissionTdCondition : public DData {
 public:
  std::string styleType;   // id of a DTakedown
  std::string targetType;  // name of a TakedownTargetType
  bool furyModeRequired = false;
};
