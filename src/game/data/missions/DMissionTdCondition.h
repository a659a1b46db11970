#pragma once
#include <string>
#include "game/data/DData.h"

// Conditions for the takedowns that count for a mission. Empty fields impose none.
class DMissionTdCondition : public DData {
 public:
  std::string styleType;          // id of a DTakedown
  std::string targetType;         // name of a TakedownTargetType
  bool furyModeRequired = false;  // only takedowns in fury mode count: see FuryMode
};
